import { isWithin } from "../../../core/clock";

const LOWEST_FLOOR = 0.005;
const LOWEST_THRESHOLD = 0.02;
/** A mark that goes out between two words would flicker. */
const HOLD_MS = 300;

export interface Loudness {
  /** The samples are unsigned bytes, 128 being silence. */
  readonly isSpeaking: (samples: Uint8Array, now: number) => boolean;
}

/** Tells speech from the noise around one member, whose level it learns by and by. */
export function createLoudness(): Loudness {
  let floor: number | null = null;
  let lastSpokeAt = -Infinity;
  return {
    isSpeaking(samples, now) {
      const rms = rootMeanSquare(samples);
      const base = floor ?? rms;
      // Noise is learnt fast, and speech hardly.
      const share = rms < 1.5 * base ? 0.12 : 0.02;
      floor = Math.max(LOWEST_FLOOR, base + (rms - base) * share);
      if (rms > Math.max(LOWEST_THRESHOLD, 3 * floor)) lastSpokeAt = now;
      return isWithin(HOLD_MS, lastSpokeAt, now);
    },
  };
}

/** From 0 to 1; the samples are unsigned bytes, 128 being silence. */
export function rootMeanSquare(samples: Uint8Array): number {
  let sum = 0;
  for (const sample of samples) sum += ((sample - 128) / 128) ** 2;
  return Math.sqrt(sum / samples.length);
}
