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
export const MIC_GAIN_STEP = 0.01;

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

/** Whether the raw microphone does not do. */
export function needsProcessing(
  settings: Pick<VoiceCaptureSettings, "noiseSuppression" | "micGain">,
): boolean {
  return settings.noiseSuppression || Math.abs(settings.micGain - 1) > MIC_GAIN_STEP;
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
    echoCancellation: needsProcessing(settings) && settings.echoCancellation,
    micGain: settings.micGain,
    sonveil: tuningMode === "custom" ? Object.values(settings.sonveil) : null,
  });
}
