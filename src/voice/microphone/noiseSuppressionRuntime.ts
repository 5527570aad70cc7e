import { type NoiseEngine, normalizeVoiceNoiseEngine } from "./noiseEngine";
import {
  DEFAULT_VOICE_ECHO_CANCELLATION,
  DEFAULT_VOICE_MIC_GAIN,
  DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED,
} from "../settings/noiseSuppressionDefaults";
import {
  type AudioTuningMode,
  normalizeAudioTuningMode,
  normalizeNoiseSuppressionProfile,
  type NoiseSuppressionOption,
  type NoiseSuppressionProfile,
} from "../settings/noiseSuppressionOption";
import {
  type DegradedReason,
  getVoiceNoiseSuppressionProfileId,
  resolveVoiceNoiseSuppressionRequestedMode,
  resolveVoiceNoiseSuppressionRolloutPlan,
} from "./noiseSuppressionPlan";
import { clampSonveilTunings, clampVoiceNoiseValue } from "../settings/noiseSuppressionProfile";
import type { VoiceSettings } from "../settings/voiceSettings";

/** What was asked for, what runs, and why they differ. */
export interface NoiseSuppressionRuntimeState {
  requestedMode: NoiseSuppressionOption;
  requestedProfileId: string;
  effectiveMode: NoiseSuppressionOption;
  effectiveProfileId: string;
  engine: NoiseEngine;
  degradedReason: DegradedReason | null;
  degraded: boolean;
  /** Another microphone was captured than the chosen one, or the build changed the request. */
  fallbackUsed: boolean;
}

/** How a voice session starts out. */
export interface VoiceNoiseSuppressionState {
  enabled: boolean;
  profile: NoiseSuppressionProfile;
  requestedMode: NoiseSuppressionOption;
  tuningMode: AudioTuningMode;
  echoCancellation: boolean;
  sonveilAggressiveness: number;
  sonveilAdaptivity: number;
  sonveilReverbSuppression: number;
  sonveilEchoTailSuppression: number;
  mode: NoiseEngine;
  runtime: NoiseSuppressionRuntimeState;
  micGain: number;
}

export function buildVoiceNoiseSuppressionRuntimeState({
  requestedMode,
  requestedProfileId = null,
  engine: runningEngine = "off",
  degradedReason: givenReason = null,
  fallbackUsed = false,
}: {
  requestedMode?: unknown;
  requestedProfileId?: string | null;
  engine?: unknown;
  degradedReason?: DegradedReason | null;
  fallbackUsed?: boolean;
} = {}): NoiseSuppressionRuntimeState {
  const plan = resolveVoiceNoiseSuppressionRolloutPlan({ requestedMode, requestedProfileId });
  const engine = normalizeVoiceNoiseEngine(runningEngine);
  const effectiveMode = modeOf(engine, plan.requestedMode);
  const degradedReason =
    givenReason || plan.degradedReason || missingEngineReason(engine, plan.requestedMode);
  const effectiveProfileId =
    effectiveMode !== "off" && effectiveMode === plan.effectiveRequestedMode
      ? plan.effectiveRequestedProfileId
      : getVoiceNoiseSuppressionProfileId(effectiveMode);
  return {
    requestedMode: plan.requestedMode,
    requestedProfileId: plan.requestedProfileId,
    effectiveMode,
    effectiveProfileId,
    engine,
    degradedReason,
    degraded:
      degradedReason !== null ||
      plan.requestedMode !== effectiveMode ||
      plan.requestedProfileId !== effectiveProfileId,
    fallbackUsed: fallbackUsed || plan.rolloutUsed,
  };
}

/** Before the first capture the browser's suppression is assumed. */
export function getInitialVoiceNoiseSuppressionState(
  settings: Partial<VoiceSettings> = {},
): VoiceNoiseSuppressionState {
  const enabled = settings.noiseSuppression ?? DEFAULT_VOICE_NOISE_SUPPRESSION_ENABLED;
  const profile = normalizeNoiseSuppressionProfile(settings.noiseSuppressionProfile);
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode({
    requestedMode: settings.noiseSuppressionModeSetting,
    enabled,
    profile,
  });
  const runtime = buildVoiceNoiseSuppressionRuntimeState({
    requestedMode,
    engine: enabled ? "browser" : "off",
  });
  const tunings = clampSonveilTunings({
    aggressiveness: settings.sonveilAggressiveness,
    adaptivity: settings.sonveilAdaptivity,
    reverbSuppression: settings.sonveilReverbSuppression,
    echoTailSuppression: settings.sonveilEchoTailSuppression,
  });
  return {
    enabled,
    profile,
    requestedMode,
    tuningMode: normalizeAudioTuningMode(settings.audioTuningMode),
    echoCancellation: settings.echoCancellation ?? DEFAULT_VOICE_ECHO_CANCELLATION,
    sonveilAggressiveness: tunings.aggressiveness,
    sonveilAdaptivity: tunings.adaptivity,
    sonveilReverbSuppression: tunings.reverbSuppression,
    sonveilEchoTailSuppression: tunings.echoTailSuppression,
    mode: runtime.engine,
    runtime,
    micGain: clampVoiceNoiseValue(settings.micGain, 0, 2, DEFAULT_VOICE_MIC_GAIN),
  };
}

function modeOf(engine: NoiseEngine, requested: NoiseSuppressionOption): NoiseSuppressionOption {
  if (engine === "rnnoise-ai") {
    return "sonveil";
  }
  return engine === "off" || requested === "off" ? "off" : "basic";
}

function missingEngineReason(
  engine: NoiseEngine,
  requested: NoiseSuppressionOption,
): DegradedReason | null {
  if (requested !== "off" && engine === "off") {
    return "engine-unavailable";
  }
  if (requested === "sonveil" && engine === "browser") {
    return "browser-fallback";
  }
  return requested === "sonveil" && engine === "local" ? "local-processing-only" : null;
}
