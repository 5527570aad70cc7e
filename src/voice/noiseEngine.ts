import { toText } from "../core/toText";

/**
 * What treats the microphone's sound: the browser at capture, the denoiser with the lighter or the
 * full tuning, the processing graph without a denoiser, or nothing.
 */
export const NOISE_ENGINES = ["off", "browser", "rnnoise", "rnnoise-ai", "local"] as const;
export type NoiseEngine = (typeof NOISE_ENGINES)[number];

export function normalizeVoiceNoiseEngine(value: unknown): NoiseEngine {
  const text = toText(value).trim().toLowerCase();
  return NOISE_ENGINES.find((engine) => engine === text) ?? "off";
}

/** Absent, empty and non-numeric values give the fallback. */
export function clampVoiceNoiseValue(value: unknown, min = 0, max = 1, fallback = min): number {
  const number = value === null || value === undefined || value === "" ? NaN : Number(value);
  return Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : fallback;
}
