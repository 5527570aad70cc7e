import {
  normalizeAudioTuningMode,
  normalizeNoiseSuppressionProfile,
  type AudioTuningMode,
  type NoiseSuppressionProfile,
} from "./noiseSuppressionOption";
import type { SonveilTunings } from "./noiseSuppressionProfile";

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

/** Equal texts mean that a new capture would sound the same. */
export function buildVoiceAudioCaptureSignature(
  settings: VoiceCaptureSettings,
  /** What is about to change. */
  overrides: Partial<VoiceCaptureSettings> = {},
): string {
  const { sonveil, ...wanted } = { ...settings, ...overrides };
  return JSON.stringify({
    audioInputId: wanted.audioInputId,
    noiseSuppression: wanted.noiseSuppression,
    noiseSuppressionProfile: normalizeNoiseSuppressionProfile(wanted.noiseSuppressionProfile),
    audioTuningMode: normalizeAudioTuningMode(wanted.audioTuningMode),
    echoCancellation: wanted.echoCancellation,
    micGain: wanted.micGain,
    sonveil: {
      aggressiveness: sonveil.aggressiveness,
      adaptivity: sonveil.adaptivity,
      reverbSuppression: sonveil.reverbSuppression,
      echoTailSuppression: sonveil.echoTailSuppression,
    },
  });
}
