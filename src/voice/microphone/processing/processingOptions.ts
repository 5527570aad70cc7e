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

export function aecSettings(options: AudioProcessingOptions): Record<string, unknown> {
  const {
    aecFilterLength: filterLength = 320,
    aecAdaptiveRate: adaptiveRate = 0.14,
    aecLeak: leak = 0.00008,
    aecResidualSuppression: residualSuppression = 0.58,
    aecDoubleTalkThreshold: doubleTalkThreshold = 2.2,
    aecMinFarRms: minFarRms = 0.0025,
  } = options;
  return {
    filterLength,
    adaptiveRate,
    leak,
    residualSuppression,
    doubleTalkThreshold,
    minFarRms,
  };
}

export function rnnoiseSettings(options: AudioProcessingOptions): Record<string, unknown> {
  const {
    rnnoiseWasmUrl: wasmUrl,
    rnnoiseAggressiveness: aggressiveness = 0.88,
    rnnoiseNoiseFloor: noiseFloor = 0.035,
    rnnoiseSpeechBias: speechBias = 0.12,
    rnnoiseMix = 1,
    rnnoiseOutputSmoothing: outputSmoothing = 0.34,
    rnnoiseCalibrationMs: calibrationMs = 2400,
    rnnoiseAdaptivity: adaptivity = 0.72,
    rnnoiseReverbSuppression: reverbSuppression = 0.55,
    rnnoiseEchoTailSuppression: echoTailSuppression = 0.45,
    rnnoiseProfileMode: profileMode = "auto",
    rnnoiseManualProfile: manualProfile = "office",
    enableVad: vadEnabled = false,
    vadThreshold = 0.6,
    vadHoldMs = 180,
    vadAttackMs = 10,
    vadReleaseMs = 180,
  } = options;
  return {
    wasmUrl,
    aggressiveness,
    noiseFloor,
    speechBias,
    rnnoiseMix,
    outputSmoothing,
    calibrationMs,
    adaptivity,
    reverbSuppression,
    echoTailSuppression,
    profileMode,
    manualProfile,
    vadEnabled,
    vadThreshold,
    vadHold: Math.max(1, Math.round(vadHoldMs / 10)),
    vadAttackMs,
    vadReleaseMs,
  };
}
