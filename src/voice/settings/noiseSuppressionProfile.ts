/*
 * Turns a noise suppression choice into the full set of tuning numbers. A profile id, or else the
 * profile, picks one of two presets; the lighter one is handed out as it is, while the full one
 * takes the user's four sliders in custom mode. The slider values are clamped on the way in, and
 * the full preset also supplies the value for a slider that cannot be read.
 */
import {
  DEFAULT_VOICE_BASIC_PROFILE_ID,
  DEFAULT_VOICE_SONVEIL_ADAPTIVITY,
  DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS,
  DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION,
  DEFAULT_VOICE_SONVEIL_PROFILE_ID,
  DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION,
} from "./noiseSuppressionDefaults";
import {
  normalizeAudioTuningMode,
  normalizeNoiseSuppressionProfile,
  type NoiseSuppressionProfile,
} from "./noiseSuppressionOption";

/** Every tuning number of the denoiser, the speech gate and the echo canceller. */
export interface NoiseSuppressionProfileConfig {
  /**
   * The caller's id in trimmed lower case, or the preset's own when none was given.
   */
  profileId: string;
  runtimeMode: "basic" | "sonveil";
  profile: NoiseSuppressionProfile;
  /**
   * This and the three numbers for adaptivity, reverb and echo tail are the only ones the sliders
   * can replace.
   */
  rnnoiseAggressiveness: number;
  rnnoiseNoiseFloor: number;
  rnnoiseSpeechBias: number;
  rnnoiseMix: number;
  rnnoiseOutputSmoothing: number;
  vadThreshold: number;
  rnnoiseCalibrationMs: number;
  rnnoiseAdaptivity: number;
  rnnoiseReverbSuppression: number;
  rnnoiseEchoTailSuppression: number;
  /**
   * "manual" in the lighter preset and under custom tuning, "auto" otherwise.
   */
  rnnoiseProfileMode: "auto" | "manual";
  rnnoiseManualProfile: string;
  aecFilterLength: number;
  aecAdaptiveRate: number;
  aecLeak: number;
  aecResidualSuppression: number;
  aecDoubleTalkThreshold: number;
  aecMinFarRms: number;
}

/** The user's sliders for the full mode. */
export interface SonveilTunings {
  /**
   * From 0.5 to 1, unlike the other three, which start at 0.
   */
  aggressiveness: number;
  adaptivity: number;
  reverbSuppression: number;
  echoTailSuppression: number;
}

/**
 * Handed out as a copy, so that a caller who changes his config does not change the preset.
 */
const STANDARD: NoiseSuppressionProfileConfig = {
  profileId: DEFAULT_VOICE_BASIC_PROFILE_ID,
  runtimeMode: "basic",
  profile: "standard",
  rnnoiseAggressiveness: 0.72,
  rnnoiseNoiseFloor: 0.06,
  rnnoiseSpeechBias: 0.16,
  rnnoiseMix: 0.9,
  rnnoiseOutputSmoothing: 0.28,
  vadThreshold: 0.62,
  rnnoiseCalibrationMs: 1800,
  rnnoiseAdaptivity: 0.58,
  rnnoiseReverbSuppression: 0.36,
  rnnoiseEchoTailSuppression: 0.28,
  rnnoiseProfileMode: "manual",
  rnnoiseManualProfile: "office",
  aecFilterLength: 256,
  aecAdaptiveRate: 0.12,
  aecLeak: 0.0001,
  aecResidualSuppression: 0.48,
  aecDoubleTalkThreshold: 2.35,
  aecMinFarRms: 0.0028,
};

/**
 * Besides being a preset, this holds the fallbacks of `clampSonveilTunings`, so a new default here
 * also moves unreadable sliders.
 */
const AI: NoiseSuppressionProfileConfig = {
  profileId: DEFAULT_VOICE_SONVEIL_PROFILE_ID,
  runtimeMode: "sonveil",
  profile: "ai",
  rnnoiseAggressiveness: DEFAULT_VOICE_SONVEIL_AGGRESSIVENESS,
  rnnoiseNoiseFloor: 0.028,
  rnnoiseSpeechBias: 0.1,
  rnnoiseMix: 1,
  rnnoiseOutputSmoothing: 0.36,
  vadThreshold: 0.68,
  rnnoiseCalibrationMs: 2600,
  rnnoiseAdaptivity: DEFAULT_VOICE_SONVEIL_ADAPTIVITY,
  rnnoiseReverbSuppression: DEFAULT_VOICE_SONVEIL_REVERB_SUPPRESSION,
  rnnoiseEchoTailSuppression: DEFAULT_VOICE_SONVEIL_ECHO_TAIL_SUPPRESSION,
  rnnoiseProfileMode: "auto",
  rnnoiseManualProfile: "office",
  aecFilterLength: 384,
  aecAdaptiveRate: 0.16,
  aecLeak: 0.00007,
  aecResidualSuppression: 0.62,
  aecDoubleTalkThreshold: 2.1,
  aecMinFarRms: 0.0024,
};

/** The id decides before the profile: it tells what the rollout allows. */
export function getVoiceNoiseSuppressionProfileConfig(
  profile: unknown,
  tuningMode: unknown = "auto",
  custom: Partial<Record<keyof SonveilTunings, unknown>> | null = null,
  options: { profileId?: string | null } = {},
): NoiseSuppressionProfileConfig {
  const profileId = (options.profileId ?? "").trim().toLowerCase();
  // For "basic-v2" with the profile "ai" the lighter preset is returned, under the id "basic-v2".
  // The tuning mode and the sliders are not looked at on this path.
  if (profileOf(profileId, profile) === "standard") {
    return { ...STANDARD, profileId: profileId || STANDARD.profileId };
  }
  const config = { ...AI, profileId: profileId || AI.profileId };
  // An unknown tuning mode counts as "auto", so sliders handed over with it have no effect.
  if (normalizeAudioTuningMode(tuningMode) === "auto") {
    return config;
  }
  // The sliders are spread last to win over the preset. With `custom` null all four fall back to
  // the preset's numbers, and only the mode differs from "auto".
  return { ...config, rnnoiseProfileMode: "manual", ...customTunings(custom ?? {}) };
}

/** Absent, empty and non-numeric values give the fallback. */
export function clampVoiceNoiseValue(value: unknown, min = 0, max = 1, fallback = min): number {
  // `Number(null)` and `Number("")` are 0, which would pass as a real setting; they are turned
  // into NaN first.
  const number = value === null || value === undefined || value === "" ? NaN : Number(value);
  // Infinity gets the fallback too, not `max`. The fallback itself is not clamped, so it has to
  // lie in the range already.
  return Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : fallback;
}

/**
 * An aggressiveness of "0.2" gives 0.5, one of "loud" gives the preset's value. The result has all
 * four numbers, whatever was missing.
 */
export function clampSonveilTunings(
  tunings: Partial<Record<keyof SonveilTunings, unknown>>,
): SonveilTunings {
  const { aggressiveness, adaptivity, reverbSuppression, echoTailSuppression } = tunings;
  return {
    aggressiveness: clampVoiceNoiseValue(aggressiveness, 0.5, 1, AI.rnnoiseAggressiveness),
    adaptivity: clampVoiceNoiseValue(adaptivity, 0, 1, AI.rnnoiseAdaptivity),
    reverbSuppression: clampVoiceNoiseValue(reverbSuppression, 0, 1, AI.rnnoiseReverbSuppression),
    echoTailSuppression: clampVoiceNoiseValue(
      echoTailSuppression,
      0,
      1,
      AI.rnnoiseEchoTailSuppression,
    ),
  };
}

/**
 * Renames the sliders to the config's field names; the keys must match those of the preset, or the
 * spread would add fields instead of replacing them.
 */
function customTunings(
  custom: Partial<Record<keyof SonveilTunings, unknown>>,
): Partial<NoiseSuppressionProfileConfig> {
  const tunings = clampSonveilTunings(custom);
  return {
    rnnoiseAggressiveness: tunings.aggressiveness,
    rnnoiseAdaptivity: tunings.adaptivity,
    rnnoiseReverbSuppression: tunings.reverbSuppression,
    rnnoiseEchoTailSuppression: tunings.echoTailSuppression,
  };
}

function profileOf(profileId: string, profile: unknown): NoiseSuppressionProfile {
  // Only the prefix counts, and it is compared in lower case: the caller has to normalize the id
  // before.
  if (profileId.startsWith("basic-")) {
    return "standard";
  }
  // An id with neither prefix, the empty one included, leaves the choice to the profile, where
  // unknown values mean "ai".
  return profileId.startsWith("sonveil-") ? "ai" : normalizeNoiseSuppressionProfile(profile);
}
