import { clamp } from "../../core/clamp";

export const MIN_PLAYBACK_RATE = 0.5;
export const MAX_PLAYBACK_RATE = 2;
export const PLAYBACK_RATE_STEP = 0.05;

export function clampPlaybackRate(value: number): number {
  return clamp(value, MIN_PLAYBACK_RATE, MAX_PLAYBACK_RATE);
}

/** 1x, 1.5x, 0.75x; what is no rate at all counts as the normal one. */
export function formatPlaybackRate(value: unknown): string {
  const rate = clampPlaybackRate(Number(value) || 1);
  return `${Number(rate.toFixed(2))}x`;
}
