/*
 * Keeps the user's voice, camera and screen sharing choices in storage, one entry per setting, and
 * hands them out as one plain object. Reading goes through the parsers in `stored`, so a missing
 * or out-of-range number still comes back usable. A save writes first and then fires an event on
 * the page, so a handler that reads again finds the new value. Noise suppression takes three
 * entries, a mode and an older pair; on reading, the pair is derived from the mode.
 * `onVoiceSettings` joins the page's event with the changes of other tabs.
 */
import {
  storedFlag,
  storedPreference,
  type StoredPreference,
  storedText,
} from "../../core/storedPreference";
import { windowEvent } from "../../core/windowEvent";
import {
  DEFAULT_VOICE_ECHO_CANCELLATION,
  DEFAULT_VOICE_MIC_GAIN,
  DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED,
  DEFAULT_VOICE_SONVEIL_ADAPTIVITY,
  DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS,
  DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION,
  DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION,
} from "./noiseSuppressionDefaults";
import {
  type AudioTuningMode,
  legacyNoiseSuppressionToOption,
  normalizeAudioTuningMode,
  normalizeNoiseSuppressionOption,
  normalizeNoiseSuppressionProfile,
  type NoiseSuppressionOption,
  noiseSuppressionOptionToLegacy,
  type NoiseSuppressionProfile,
} from "./noiseSuppressionOption";
import {
  normalizeScreenShareFps,
  normalizeScreenShareQuality,
  normalizeScreenShareSurface,
  type ScreenShareFps,
  type ScreenShareQuality,
  type ScreenShareSurface,
} from "../pictures/screenSharePresets";

export interface VoiceSettings {
  noiseSuppressionModeSetting: NoiseSuppressionOption;
  /** This and the profile always follow from the mode. */
  noiseSuppression: boolean;
  noiseSuppressionProfile: NoiseSuppressionProfile;
  audioTuningMode: AudioTuningMode;
  echoCancellation: boolean;
  sonveilAggressiveness: number;
  sonveilAdaptivity: number;
  sonveilReverbSuppression: number;
  sonveilEchoTailSuppression: number;
  /** 0 to 2. */
  micGain: number;
  /** 0 to 1. */
  outputVolume: number;
  pushToTalk: boolean;
  /** A `KeyboardEvent.code`. */
  pttKey: string;
  /** The empty text is the system's default camera. */
  videoInputId: string;
  screenShareAudio: boolean;
  screenShareSurface: ScreenShareSurface;
  /** As chosen: whoever applies them limits them to the user's tier. */
  screenShareQuality: ScreenShareQuality;
  screenShareFps: ScreenShareFps;
}

const [emitVoiceSettings, onVoiceSettingsHere] = windowEvent("voice-settings-updated");

/**
 * Each property has the same name as its storage key, so `VoiceSettingKey` can serve for both.
 * Rename one without the other and callers would name a key that isn't the stored one.
 */
const stored = {
  /** Null until it is chosen: then the older pair below counts. */
  voiceNoiseSuppressionMode: storedPreference<NoiseSuppressionOption | null>({
    key: "voiceNoiseSuppressionMode",
    // Null has to pass through untouched: it is what sends `readVoiceSettings` to the older pair.
    // Normalizing it as well would hide a choice that exists only in that pair.
    parse: (text) => (text === null ? null : normalizeNoiseSuppressionOption(text)),
  }),
  voiceNoiseSuppression: storedFlag(
    "voiceNoiseSuppression",
    DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED,
  ),
  voiceNoiseSuppressionProfile: storedPreference({
    key: "voiceNoiseSuppressionProfile",
    parse: normalizeNoiseSuppressionProfile,
  }),
  voiceAudioTuningMode: storedPreference({
    key: "voiceAudioTuningMode",
    parse: normalizeAudioTuningMode,
  }),
  voiceEchoCancellation: storedFlag("voiceEchoCancellation", DEFAULT_VOICE_ECHO_CANCELLATION),
  voiceSonveilAggressiveness: storedNumber(
    "voiceSonveilAggressiveness",
    DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS,
    { min: 0.5, max: 1 },
  ),
  voiceSonveilAdaptivity: storedNumber("voiceSonveilAdaptivity", DEFAULT_VOICE_SONVEIL_ADAPTIVITY, {
    min: 0,
    max: 1,
  }),
  voiceSonveilReverbSuppression: storedNumber(
    "voiceSonveilReverbSuppression",
    DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION,
    { min: 0, max: 1 },
  ),
  voiceSonveilEchoTailSuppression: storedNumber(
    "voiceSonveilEchoTailSuppression",
    DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION,
    { min: 0, max: 1 },
  ),
  voiceMicGain: storedNumber("voiceMicGain", DEFAULT_VOICE_MIC_GAIN, { min: 0, max: 2 }),
  voiceOutputVolume: storedNumber("voiceOutputVolume", 1, { min: 0, max: 1 }),
  voicePushToTalk: storedFlag("voicePushToTalk", false),
  // There is no key without a name.
  voicePttKey: storedPreference({ key: "voicePttKey", parse: (text) => text || "KeyV" }),
  voiceVideoInputId: storedText("voiceVideoInputId"),
  voiceScreenShareAudio: storedFlag("voiceScreenShareAudio", false),
  voiceScreenShareSurface: storedPreference({
    key: "voiceScreenShareSurface",
    parse: normalizeScreenShareSurface,
  }),
  voiceScreenShareQuality: storedPreference({
    key: "voiceScreenShareQuality",
    parse: normalizeScreenShareQuality,
  }),
  voiceScreenShareFps: storedPreference({
    key: "voiceScreenShareFps",
    parse: normalizeScreenShareFps,
  }),
};

type VoiceSettingKey = keyof typeof stored;

/** Where each setting of the own devices is stored. The mode of the noise suppression has more than one place. */
export const DEVICE_SETTING_KEYS = {
  audioTuningMode: "voiceAudioTuningMode",
  echoCancellation: "voiceEchoCancellation",
  sonveilAggressiveness: "voiceSonveilAggressiveness",
  sonveilAdaptivity: "voiceSonveilAdaptivity",
  sonveilReverbSuppression: "voiceSonveilReverbSuppression",
  sonveilEchoTailSuppression: "voiceSonveilEchoTailSuppression",
  micGain: "voiceMicGain",
  outputVolume: "voiceOutputVolume",
  pushToTalk: "voicePushToTalk",
  pttKey: "voicePttKey",
  videoInputId: "voiceVideoInputId",
} as const satisfies Partial<Record<keyof VoiceSettings, VoiceSettingKey>>;

/**
 * Takes the null out of the mode's type: null means "not chosen yet", and a save can't put that
 * back.
 */
type ValueOf<K extends VoiceSettingKey> =
  (typeof stored)[K] extends StoredPreference<infer T> ? NonNullable<T> : never;

export function readVoiceSettings(): VoiceSettings {
  // With no mode stored, the older flag and profile are turned into one; once a mode is stored,
  // the pair is no longer consulted.
  const noiseSuppressionModeSetting =
    stored.voiceNoiseSuppressionMode.read() ??
    legacyNoiseSuppressionToOption(
      stored.voiceNoiseSuppression.read(),
      stored.voiceNoiseSuppressionProfile.read(),
    );
  // The spread fills `noiseSuppression` and its profile from the mode, not from their own entries,
  // so a stored pair that disagrees with the mode never reaches a reader.
  return {
    noiseSuppressionModeSetting,
    ...noiseSuppressionOptionToLegacy(noiseSuppressionModeSetting),
    audioTuningMode: stored.voiceAudioTuningMode.read(),
    echoCancellation: stored.voiceEchoCancellation.read(),
    sonveilAggressiveness: stored.voiceSonveilAggressiveness.read(),
    sonveilAdaptivity: stored.voiceSonveilAdaptivity.read(),
    sonveilReverbSuppression: stored.voiceSonveilReverbSuppression.read(),
    sonveilEchoTailSuppression: stored.voiceSonveilEchoTailSuppression.read(),
    micGain: stored.voiceMicGain.read(),
    outputVolume: stored.voiceOutputVolume.read(),
    pushToTalk: stored.voicePushToTalk.read(),
    pttKey: stored.voicePttKey.read(),
    videoInputId: stored.voiceVideoInputId.read(),
    screenShareAudio: stored.voiceScreenShareAudio.read(),
    screenShareSurface: stored.voiceScreenShareSurface.read(),
    screenShareQuality: stored.voiceScreenShareQuality.read(),
    screenShareFps: stored.voiceScreenShareFps.read(),
  };
}

/** Stores one setting, by its storage key, and tells everybody on the page who holds a copy. */
export function saveVoiceSetting<K extends VoiceSettingKey>(key: K, value: ValueOf<K>): void {
  // For a generic `K` the compiler can't match the entry with its value type, hence the cast;
  // `ValueOf<K>` in the signature still checks the callers.
  (stored[key] as unknown as StoredPreference<ValueOf<K>>).write(value);
  emitVoiceSettings();
}

/** Writes the mode and the older pair together: between two announcements they would disagree. */
export function saveNoiseSuppressionOption(option: NoiseSuppressionOption): void {
  const { noiseSuppression, noiseSuppressionProfile } = noiseSuppressionOptionToLegacy(option);
  // The pair is written without an announcement, and the mode goes last through
  // `saveVoiceSetting`. Handlers on this page are therefore called once, when all three entries
  // agree.
  stored.voiceNoiseSuppression.write(noiseSuppression);
  stored.voiceNoiseSuppressionProfile.write(noiseSuppressionProfile);
  saveVoiceSetting("voiceNoiseSuppressionMode", option);
}

/**
 * Writes the settings of the own devices down as they are read: defaults, bounds and all. Nobody needs to
 * hear of it, since nothing changes for whoever reads them.
 */
export function writeOutVoiceSettings(): void {
  // Read once, before the first write, so that all three noise suppression entries come from the
  // same mode, even if that mode was itself derived from the older pair.
  const settings = readVoiceSettings();
  stored.voiceNoiseSuppressionMode.write(settings.noiseSuppressionModeSetting);
  stored.voiceNoiseSuppression.write(settings.noiseSuppression);
  stored.voiceNoiseSuppressionProfile.write(settings.noiseSuppressionProfile);
  // The three noise suppression entries are written above because they have no place in
  // `DEVICE_SETTING_KEYS`. The screen share settings aren't in it either, and stay as they are
  // stored.
  for (const key of Object.values(DEVICE_SETTING_KEYS)) {
    const preference = stored[key] as StoredPreference<unknown>;
    // The read applies the parser and the write stores its result: a microphone gain stored as "3"
    // is read as 2, its upper bound, and written back as 2.
    preference.write(preference.read());
  }
}

/** Calls back after every write, inside it, and after those of other tabs; the returned function ends that. */
export function onVoiceSettings(handler: () => void): () => void {
  // Every entry is followed, the screen share ones included. A handler gets no hint of which
  // setting changed, so it has to read again.
  const elsewhere = Object.values(stored).map((setting) => setting.follow(handler));
  const ends = [onVoiceSettingsHere(handler), ...elsewhere];
  return () => ends.forEach((end) => end());
}

/**
 * Must stay a function declaration: `stored` calls it while the module loads, above this point,
 * and a `const` would not be initialized by then.
 */
function storedNumber(
  key: string,
  fallback: number,
  { min, max }: { min: number; max: number },
): StoredPreference<number> {
  return storedPreference({
    key,
    parse(text) {
      // `Number` turns both null and the empty text into 0, which would pass for a real setting;
      // NaN sends them to the fallback instead. The text "0" isn't empty, so a volume of 0 is
      // kept.
      const value = Number(text || Number.NaN);
      // With bounds 0.5 and 1, "0.2" gives 0.5 and "7" gives 1, while "abc" and "Infinity" give
      // the fallback. The fallback itself isn't clamped, so it has to lie within the bounds.
      return Number.isFinite(value) ? Math.min(max, Math.max(min, value)) : fallback;
    },
  });
}
