import { toText } from "../../core/toText";

/**
 * What treats the microphone's sound: the browser at capture, the denoiser with the lighter or the
 * full tuning, the processing graph without a denoiser, or nothing.
 */
const NOISE_ENGINES = ["off", "browser", "rnnoise", "rnnoise-ai", "local"] as const;
export type NoiseEngine = (typeof NOISE_ENGINES)[number];

export function normalizeVoiceNoiseEngine(value: unknown): NoiseEngine {
  const text = toText(value).trim().toLowerCase();
  return NOISE_ENGINES.find((engine) => engine === text) ?? "off";
}
