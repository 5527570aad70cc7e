import { toText } from "../../core/toText";
import type { NoiseEngine } from "./noiseEngine";
import {
  DEFAULT_VOICE_BASIC_PROFILE_ID,
  DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE,
  DEFAULT_VOICE_NOISE_SUPPRESSION_REQUESTED_MODE,
  DEFAULT_VOICE_SONVEIL_PROFILE_ID,
  PREFER_RNNOISE,
  SONVEIL_ROLLOUT_ENABLED,
} from "../settings/noiseSuppressionDefaults";
import {
  legacyNoiseSuppressionToOption,
  normalizeNoiseSuppressionOption,
  type NoiseSuppressionOption,
} from "../settings/noiseSuppressionOption";
import {
  getVoiceNoiseSuppressionProfileConfig,
  type NoiseSuppressionProfileConfig,
  type SonveilTunings,
} from "../settings/noiseSuppressionProfile";

/** Why the full mode does not run as asked. */
export type DegradedReason =
  | "audio-context-unavailable"
  | "audioworklet-unavailable"
  | "sonveil-rollout-disabled"
  | "browser-fallback"
  | "local-processing-only"
  | "engine-unavailable"
  | "rnnoise-unavailable"
  | "capture-track-missing";

interface ProfileIds {
  sonveilProfileId?: string;
  basicProfileId?: string;
}

/** What the user asked for and what this build lets him have. */
export interface NoiseSuppressionRolloutPlan {
  requestedMode: NoiseSuppressionOption;
  requestedProfileId: string;
  effectiveRequestedMode: NoiseSuppressionOption;
  effectiveRequestedProfileId: string;
  degradedReason: DegradedReason | null;
  /** The build changed the request. */
  rolloutUsed: boolean;
}

export interface SonveilCapabilities {
  requestedMode: "sonveil" | "basic";
  supportsAudioContext: boolean;
  supportsAudioWorklet: boolean;
  supportsRnnoise: boolean;
  degradedReason: DegradedReason | null;
}

/** How to capture the microphone. */
export interface NoiseSuppressionRuntimePlan {
  enableNs: boolean;
  requestedMode: NoiseSuppressionOption;
  /** The denoiser is to run. */
  preferRnnoise: boolean;
  /** The browser's own suppression is asked for at capture. */
  withBrowserNs: boolean;
  nsProfileConfig: NoiseSuppressionProfileConfig;
  noiseEngine: NoiseEngine;
}

/** An explicit mode counts; without one the older pair of flag and profile does. */
export function resolveVoiceNoiseSuppressionRequestedMode({
  requestedMode = null,
  enabled = false,
  profile = DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE,
}: { requestedMode?: unknown; enabled?: boolean; profile?: unknown } = {}): NoiseSuppressionOption {
  return toText(requestedMode) === ""
    ? legacyNoiseSuppressionToOption(enabled, profile)
    : normalizeNoiseSuppressionOption(requestedMode);
}

export function getVoiceNoiseSuppressionProfileId(
  mode: unknown,
  { sonveilProfileId, basicProfileId }: ProfileIds = {},
): string {
  switch (normalizeNoiseSuppressionOption(mode)) {
    case "off":
      return "off";
    case "basic":
      return basicProfileId || DEFAULT_VOICE_BASIC_PROFILE_ID;
    default:
      return sonveilProfileId || DEFAULT_VOICE_SONVEIL_PROFILE_ID;
  }
}

export function resolveVoiceNoiseSuppressionRolloutPlan({
  requestedMode: wantedMode = DEFAULT_VOICE_NOISE_SUPPRESSION_REQUESTED_MODE,
  requestedProfileId: wantedProfileId = null,
  sonveilEnabled = SONVEIL_ROLLOUT_ENABLED,
  ...profileIds
}: {
  requestedMode?: unknown;
  requestedProfileId?: string | null;
  sonveilEnabled?: boolean;
} & ProfileIds = {}): NoiseSuppressionRolloutPlan {
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode({ requestedMode: wantedMode });
  const requestedProfileId =
    wantedProfileId || getVoiceNoiseSuppressionProfileId(requestedMode, profileIds);
  const rolloutUsed = requestedMode === "sonveil" && !sonveilEnabled;
  return {
    requestedMode,
    requestedProfileId,
    effectiveRequestedMode: rolloutUsed ? "basic" : requestedMode,
    effectiveRequestedProfileId: rolloutUsed
      ? getVoiceNoiseSuppressionProfileId("basic", profileIds)
      : requestedProfileId,
    degradedReason: rolloutUsed ? "sonveil-rollout-disabled" : null,
    rolloutUsed,
  };
}

/** The denoiser needs an audio context and processors on the audio thread. */
export function resolveSonveilCapabilities({
  requestedMode = "basic",
  supportsAudioContext = false,
  supportsAudioWorklet = false,
}: {
  requestedMode?: string;
  supportsAudioContext?: boolean;
  supportsAudioWorklet?: boolean;
} = {}): SonveilCapabilities {
  const supportsRnnoise = supportsAudioContext && supportsAudioWorklet;
  const isShort = requestedMode === "sonveil" && !supportsRnnoise;
  const reason = supportsAudioContext ? "audioworklet-unavailable" : "audio-context-unavailable";
  return {
    requestedMode: requestedMode === "sonveil" ? "sonveil" : "basic",
    supportsAudioContext,
    supportsAudioWorklet,
    supportsRnnoise,
    degradedReason: isShort ? reason : null,
  };
}

export function getVoiceNoiseSuppressionRuntimePlan({
  enabled = false,
  profile = DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE,
  requestedMode: wantedMode = null,
  tuningMode = "auto",
  custom = null,
  supportsRnnoise = false,
  preferRnnoise: wantsRnnoise = PREFER_RNNOISE,
}: {
  enabled?: boolean;
  profile?: unknown;
  requestedMode?: unknown;
  tuningMode?: unknown;
  custom?: Partial<SonveilTunings> | null;
  supportsRnnoise?: boolean;
  preferRnnoise?: boolean;
} = {}): NoiseSuppressionRuntimePlan {
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode({
    requestedMode: wantedMode,
    enabled,
    profile,
  });
  const rollout = resolveVoiceNoiseSuppressionRolloutPlan({ requestedMode });
  const nsProfileConfig = getVoiceNoiseSuppressionProfileConfig(profile, tuningMode, custom, {
    profileId: rollout.effectiveRequestedProfileId,
  });
  const preferRnnoise = enabled && supportsRnnoise && wantsRnnoise;
  const denoiser = nsProfileConfig.profile === "ai" ? "rnnoise-ai" : "rnnoise";
  const withBrowserNs = enabled && !preferRnnoise;
  return {
    enableNs: enabled,
    requestedMode,
    preferRnnoise,
    withBrowserNs,
    nsProfileConfig,
    noiseEngine: preferRnnoise ? denoiser : withBrowserNs ? "browser" : "off",
  };
}
