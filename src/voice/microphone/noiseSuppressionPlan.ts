/*
 * Decides which noise suppression a microphone should get, without touching any audio itself. A
 * wanted mode is normalised first, and the older flag and profile stand in when none is given. The
 * rollout step then lowers "sonveil" to "basic" if the rollout flag is off, keeping both the asked
 * and the lowered mode. The runtime plan builds on both steps to choose a profile and an engine.
 * It does not call the capability check: whether the denoiser is supported comes in as a plain
 * flag.
 */
import { toText } from "../../core/toText";
import type { NoiseEngine } from "./noiseEngine";
import {
  DEFAULT_VOICE_BASIC_PROFILE_ID,
  DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE,
  DEFAULT_VOICE_NOISE_SUPPRESSION_REQUESTED_MODE,
  DEFAULT_VOICE_SONVEIL_PROFILE_ID,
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

/** What the user asked for and what this build lets him have. */
interface NoiseSuppressionRolloutPlan {
  requestedMode: NoiseSuppressionOption;
  requestedProfileId: string;
  effectiveRequestedMode: NoiseSuppressionOption;
  effectiveRequestedProfileId: string;
  degradedReason: DegradedReason | null;
  /** The build changed the request. */
  rolloutUsed: boolean;
}

interface SonveilCapabilities {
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
  // The flag and the profile matter only when the mode has no text. A given mode wins even while
  // `enabled` is false.
  return toText(requestedMode) === ""
    ? legacyNoiseSuppressionToOption(enabled, profile)
    : normalizeNoiseSuppressionOption(requestedMode);
}

const PROFILE_IDS: Readonly<Record<NoiseSuppressionOption, string>> = {
  off: "off",
  basic: DEFAULT_VOICE_BASIC_PROFILE_ID,
  sonveil: DEFAULT_VOICE_SONVEIL_PROFILE_ID,
};

export function getVoiceNoiseSuppressionProfileId(mode: NoiseSuppressionOption): string {
  return PROFILE_IDS[mode];
}

/**
 * With "sonveil" wanted and the rollout off, the result keeps "sonveil" as the requested mode, has
 * "basic" as the effective one, and gives "sonveil-rollout-disabled" as the reason. In the other
 * cases both modes are equal and the reason is null.
 */
export function resolveVoiceNoiseSuppressionRolloutPlan({
  requestedMode: wantedMode = DEFAULT_VOICE_NOISE_SUPPRESSION_REQUESTED_MODE,
  sonveilEnabled = SONVEIL_ROLLOUT_ENABLED,
}: {
  requestedMode?: unknown;
  sonveilEnabled?: boolean;
} = {}): NoiseSuppressionRolloutPlan {
  // Only undefined takes the default mode. A null gets through to here and, as no flag is handed
  // on, is read like the older setting switched off.
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode({ requestedMode: wantedMode });
  const rolloutUsed = requestedMode === "sonveil" && !sonveilEnabled;
  const effectiveRequestedMode = rolloutUsed ? "basic" : requestedMode;
  return {
    requestedMode,
    requestedProfileId: getVoiceNoiseSuppressionProfileId(requestedMode),
    effectiveRequestedMode,
    effectiveRequestedProfileId: getVoiceNoiseSuppressionProfileId(effectiveRequestedMode),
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
  // Only "sonveil" can fall short. For "basic" the reason stays null even when the denoiser is
  // unsupported.
  const isShort = requestedMode === "sonveil" && !supportsRnnoise;
  // The context is looked at first, so with both missing the reason is
  // "audio-context-unavailable".
  const reason = supportsAudioContext ? "audioworklet-unavailable" : "audio-context-unavailable";
  return { supportsRnnoise, degradedReason: isShort ? reason : null };
}

export function getVoiceNoiseSuppressionRuntimePlan({
  enabled = false,
  profile = DEFAULT_VOICE_NOISE_SUPPRESSION_PROFILE,
  requestedMode: wantedMode = null,
  tuningMode = "auto",
  custom = null,
  supportsRnnoise = false,
}: {
  enabled?: boolean;
  profile?: unknown;
  requestedMode?: unknown;
  tuningMode?: unknown;
  custom?: Partial<SonveilTunings> | null;
  supportsRnnoise?: boolean;
} = {}): NoiseSuppressionRuntimePlan {
  // This mode is returned as it was asked for. The rollout below changes only the profile that is
  // looked up.
  const requestedMode = resolveVoiceNoiseSuppressionRequestedMode({
    requestedMode: wantedMode,
    enabled,
    profile,
  });
  const rollout = resolveVoiceNoiseSuppressionRolloutPlan({ requestedMode });
  const nsProfileConfig = getVoiceNoiseSuppressionProfileConfig(profile, tuningMode, custom, {
    profileId: rollout.effectiveRequestedProfileId,
  });
  // While enabled, exactly one of the denoiser and the browser's suppression is chosen, so the
  // voice is not asked to go through both. Enabled without denoiser support gives the engine
  // "browser"; disabled gives "off", whatever mode was asked for.
  const preferRnnoise = enabled && supportsRnnoise;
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
