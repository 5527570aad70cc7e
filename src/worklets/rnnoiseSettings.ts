/*
 * Turns the untyped options of the processor into a full set of settings. A value that is missing
 * or of the wrong type gets its default instead of an error, and numbers with a range are clamped
 * to it, so the code that reads the settings needn't check types again.
 */
import { NOISE_PROFILES, type NoiseProfile } from "./noiseEnvironment";
import { clamp } from "./signal";

export interface RnnoiseSettings {
  /** The denoiser, compiled by the page: the audio thread can't fetch it in most browsers. */
  wasmModule: WebAssembly.Module | null;
  wasmUrl: string;
  vadEnabled: boolean;
  vadThreshold: number;
  /** In frames. */
  vadHold: number;
  vadAttackMs: number;
  vadReleaseMs: number;
  aggressiveness: number;
  noiseFloor: number;
  speechBias: number;
  rnnoiseMix: number;
  outputSmoothing: number;
  calibrationMs: number;
  adaptivity: number;
  reverbSuppression: number;
  echoTailSuppression: number;
  /** Null where the surroundings are to be guessed. */
  fixedProfile: NoiseProfile | null;
}

export function readRnnoiseSettings(options: Record<string, unknown>): RnnoiseSettings {
  // NaN must be caught before clamp, which would pass it on. For rnnoiseMix, 0.1 becomes 0.4,
  // while the string "0.5" is no number and gives the default 1.
  const number = (name: string, fallback: number, min = -Infinity, max = Infinity): number => {
    const value = options[name];
    return clamp(typeof value === "number" && !Number.isNaN(value) ? value : fallback, min, max);
  };
  const text = (name: string): string => {
    const value = options[name];
    return typeof value === "string" ? value : "";
  };
  const isManual = text("profileMode").toLowerCase() === "manual";
  // vadThreshold has no range here because VoiceGain clamps it after scaling it by the profile.
  // vadHold is counted down in whole frames, so 12.7 becomes 12.
  return {
    wasmModule: options.wasmModule instanceof WebAssembly.Module ? options.wasmModule : null,
    wasmUrl: text("wasmUrl"),
    vadEnabled: options.vadEnabled !== false,
    vadThreshold: number("vadThreshold", 0.6),
    vadHold: Math.floor(number("vadHold", 12, 0)),
    vadAttackMs: number("vadAttackMs", 10),
    vadReleaseMs: number("vadReleaseMs", 180),
    aggressiveness: number("aggressiveness", 0.88, 0, 1),
    noiseFloor: number("noiseFloor", 0.035, 0, 0.2),
    speechBias: number("speechBias", 0.12, 0, 0.45),
    rnnoiseMix: number("rnnoiseMix", 1, 0.4, 1),
    outputSmoothing: number("outputSmoothing", 0.34, 0.08, 0.9),
    calibrationMs: number("calibrationMs", 2400, 400, 6000),
    adaptivity: number("adaptivity", 0.72, 0, 1),
    reverbSuppression: number("reverbSuppression", 0.55, 0, 1),
    echoTailSuppression: number("echoTailSuppression", 0.45, 0, 1),
    fixedProfile: isManual ? profileNamed(text("manualProfile")) : null,
  };
}

function profileNamed(name: string): NoiseProfile {
  const known = name.toLowerCase();
  // Looks at own keys only, or an inherited name such as "constructor" would pass for a profile.
  return Object.hasOwn(NOISE_PROFILES, known) ? (known as NoiseProfile) : "office";
}
