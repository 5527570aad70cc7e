import { toText } from "../../core/toText";

/** The full mode, the lighter one, and none. */
export const NOISE_SUPPRESSION_OPTIONS = ["sonveil", "basic", "off"] as const;
export type NoiseSuppressionOption = (typeof NOISE_SUPPRESSION_OPTIONS)[number];

/** With an on/off flag, the older form of the same choice; both voice sessions still work with it. */
const NOISE_SUPPRESSION_PROFILES = ["standard", "ai"] as const;
export type NoiseSuppressionProfile = (typeof NOISE_SUPPRESSION_PROFILES)[number];

/** Whether the full mode is tuned by itself or by the user's sliders. */
const AUDIO_TUNING_MODES = ["auto", "custom"] as const;
export type AudioTuningMode = (typeof AUDIO_TUNING_MODES)[number];

interface LegacyNoiseSuppression {
  noiseSuppression: boolean;
  noiseSuppressionProfile: NoiseSuppressionProfile;
}

export function normalizeNoiseSuppressionOption(value: unknown): NoiseSuppressionOption {
  return oneOf(NOISE_SUPPRESSION_OPTIONS, value) ?? "sonveil";
}

export function normalizeNoiseSuppressionProfile(value: unknown): NoiseSuppressionProfile {
  return oneOf(NOISE_SUPPRESSION_PROFILES, value) ?? "ai";
}

export function normalizeAudioTuningMode(value: unknown): AudioTuningMode {
  return oneOf(AUDIO_TUNING_MODES, value) ?? "auto";
}

export function noiseSuppressionOptionToLegacy(option: unknown): LegacyNoiseSuppression {
  const normalized = normalizeNoiseSuppressionOption(option);
  return {
    noiseSuppression: normalized !== "off",
    noiseSuppressionProfile: normalized === "basic" ? "standard" : "ai",
  };
}

export function legacyNoiseSuppressionToOption(
  enabled: boolean,
  profile: unknown,
): NoiseSuppressionOption {
  if (!enabled) {
    return "off";
  }
  return normalizeNoiseSuppressionProfile(profile) === "standard" ? "basic" : "sonveil";
}

function oneOf<T extends string>(options: readonly T[], value: unknown): T | undefined {
  const text = toText(value).trim().toLowerCase();
  return options.find((option) => option === text);
}
