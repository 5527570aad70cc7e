/**
 * How to treat a captured microphone. The tunings carry the names they have in the profiles of the
 * noise suppression, so that a caller spreads a profile into the options.
 */
export interface AudioProcessingOptions {
  ctx: AudioContext;
  /** The captured microphone. It stays the caller's, unless the graph cannot be built. */
  stream: MediaStream;
  micGain?: number;
  enableNoiseSuppression?: boolean;
  /** "sonveil" asks for the full chain; anything else counts as "basic". */
  noiseSuppressionRequestedMode?: string;
  /** Tries the denoiser; as `enableNoiseSuppression` when absent. */
  attemptRnnoise?: boolean;
  /** Adds the limiter even without noise suppression. */
  limitAudio?: boolean;

  rnnoiseWasmUrl?: string;
  rnnoiseAggressiveness?: number;
  rnnoiseNoiseFloor?: number;
  rnnoiseSpeechBias?: number;
  rnnoiseMix?: number;
  rnnoiseOutputSmoothing?: number;
  rnnoiseCalibrationMs?: number;
  rnnoiseAdaptivity?: number;
  rnnoiseReverbSuppression?: number;
  rnnoiseEchoTailSuppression?: number;
  rnnoiseProfileMode?: string;
  rnnoiseManualProfile?: string;

  enableAec?: boolean;
  /** What the loudspeakers play: the sound whose echo is to go. */
  farEndTracks?: readonly MediaStreamTrack[];
  aecFilterLength?: number;
  aecAdaptiveRate?: number;
  aecLeak?: number;
  aecResidualSuppression?: number;
  aecDoubleTalkThreshold?: number;
  aecMinFarRms?: number;

  /** Turns the sound down between words. */
  enableVad?: boolean;
  vadThreshold?: number;
  vadHoldMs?: number;
  vadAttackMs?: number;
  vadReleaseMs?: number;
}
