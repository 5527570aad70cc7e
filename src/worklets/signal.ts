/**
 * Arithmetic for bounding, blending and measuring loudness; clamp lets NaN through, lerp doesn't
 * bound alpha, and an empty buffer measures 0.
 */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}

export function lerp(from: number, to: number, alpha: number): number {
  return from + (to - from) * alpha;
}

export function computeRms(buffer: Float32Array): number {
  let sum = 0;
  for (let index = 0; index < buffer.length; index++) {
    sum += buffer[index]! * buffer[index]!;
  }
  return buffer.length ? Math.sqrt(sum / buffer.length) : 0;
}
