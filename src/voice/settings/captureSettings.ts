import type { AudioTuningMode, NoiseSuppressionProfile } from "./noiseSuppressionOption";
import { clampSonveilTunings, type SonveilTunings } from "./noiseSuppressionProfile";
import type { VoiceSettings } from "./voiceSettings";

/** Every setting that shapes the captured microphone. */
export interface VoiceCaptureSettings {
  /** The empty text is the system's default microphone. */
  audioInputId: string;
  noiseSuppression: boolean;
  noiseSuppressionProfile: NoiseSuppressionProfile;
  audioTuningMode: AudioTuningMode;
  echoCancellation: boolean;
  micGain: number;
  sonveil: SonveilTunings;
}

/** A gain closer to 1 than this is not heard. */
const MIC_GAIN_STEP = 0.01;

/** The stored settings with the microphone that is chosen beside them. */
export function captureSettingsOf(
  settings: VoiceSettings,
  audioInputId: string,
): VoiceCaptureSettings {
  return {
    audioInputId,
    noiseSuppression: settings.noiseSuppression,
    noiseSuppressionProfile: settings.noiseSuppressionProfile,
    audioTuningMode: settings.audioTuningMode,
    echoCancellation: settings.echoCancellation,
    micGain: settings.micGain,
    sonveil: clampSonveilTunings({
      aggressiveness: settings.sonveilAggressiveness,
      adaptivity: settings.sonveilAdaptivity,
      reverbSuppression: settings.sonveilReverbSuppression,
      echoTailSuppression: settings.sonveilEchoTailSuppression,
    }),
  };
}

type Treated = Pick<VoiceCaptureSettings, "noiseSuppression" | "micGain">;

/** What the sound goes through. Whoever changes only the gain may still need a stage that is not there yet. */
export function treatmentOf({
  noiseSuppression,
  micGain,
}: Treated): "none" | "gain" | "limited gain" | "noise suppression" {
  if (noiseSuppression) return "noise suppression";
  if (Math.abs(micGain - 1) <= MIC_GAIN_STEP) return "none";
  return micGain > 1 ? "limited gain" : "gain";
}

/** Whether the raw microphone does not do. */
export function needsProcessing(settings: Treated): boolean {
  return treatmentOf(settings) !== "none";
}

/**
 * Equal texts mean that a new capture would sound the same. Settings that nothing listens to at the
 * moment, such as the tunings of a mode that is off, do not count.
 */
export function buildVoiceAudioCaptureSignature(settings: VoiceCaptureSettings): string {
  const profile = settings.noiseSuppression ? settings.noiseSuppressionProfile : null;
  const tuningMode = profile === "ai" ? settings.audioTuningMode : null;
  return JSON.stringify({
    audioInputId: settings.audioInputId,
    noiseSuppression: settings.noiseSuppression,
    noiseSuppressionProfile: profile,
    audioTuningMode: tuningMode,
    echoCancellation: settings.echoCancellation,
    micGain: settings.micGain,
    sonveil: tuningMode === "custom" ? Object.values(settings.sonveil) : null,
  });
}
