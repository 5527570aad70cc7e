import { toText } from "../core/toText";

/** The full mode, the lighter one, and none. */
export const NOISE_SUPPRESSION_OPTIONS = ["sonveil", "basic", "off"] as const;
export type NoiseSuppressionOption = (typeof NOISE_SUPPRESSION_OPTIONS)[number];

/** With an on/off flag this is how older versions kept the choice, and how both sessions still hold it. */
export const NOISE_SUPPRESSION_PROFILES = ["standard", "ai"] as const;
export type NoiseSuppressionProfile = (typeof NOISE_SUPPRESSION_PROFILES)[number];

export interface LegacyNoiseSuppression {
  noiseSuppression: boolean;
  noiseSuppressionProfile: NoiseSuppressionProfile;
}

export function normalizeNoiseSuppressionOption(value: unknown): NoiseSuppressionOption {
  return oneOf(NOISE_SUPPRESSION_OPTIONS, value) ?? "sonveil";
}

export function normalizeNoiseSuppressionProfile(value: unknown): NoiseSuppressionProfile {
  return oneOf(NOISE_SUPPRESSION_PROFILES, value) ?? "ai";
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

/** The option that a text from storage or elsewhere names, whatever its case. */
export function oneOf<T extends string>(options: readonly T[], value: unknown): T | undefined {
  const text = toText(value).trim().toLowerCase();
  return options.find((option) => option === text);
}
