/*
 * Derives level, progress and reward from the points alone, so no level has to be stored beside
 * them.
 */
import type { Experience } from "../../src/core/records";

export const POINTS_PER_LEVEL = 1000;
export const TOP_LEVEL = 100;
export const TOP_POINTS = POINTS_PER_LEVEL * TOP_LEVEL;

export function levelOf(points: number): number {
  return Math.min(TOP_LEVEL, Math.floor(points / POINTS_PER_LEVEL) + 1);
}

export function experienceOf(points: number): Experience {
  const level = levelOf(points);
  const top = level === TOP_LEVEL;
  // 2300 points are level 3 with 300 in it and 700 to go. The top level starts at 99000 and shows
  // as full at once.
  const inLevel = top ? POINTS_PER_LEVEL : points % POINTS_PER_LEVEL;
  return {
    experiencePoints: points,
    experienceLevel: level,
    experienceInLevel: inLevel,
    experienceRequiredForNextLevel: top ? 0 : POINTS_PER_LEVEL,
    experienceToNextLevel: POINTS_PER_LEVEL - inLevel,
    experienceProgress: inLevel / POINTS_PER_LEVEL,
  };
}

/** Coins. */
export function rewardOfLevel(level: number): number {
  if (level === 1) return 0;
  return level % 10 === 0 ? 100 : 10;
}
