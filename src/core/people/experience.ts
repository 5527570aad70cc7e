import { formatAmount } from "../amounts";
import type { Experience } from "../records";

export const EXPERIENCE_XP_PER_LEVEL = 1000;
export const EXPERIENCE_MAX_LEVEL = 100;
/** The points at the end of the last level. It begins 1000 points earlier. */
export const EXPERIENCE_MAX_POINTS = EXPERIENCE_XP_PER_LEVEL * EXPERIENCE_MAX_LEVEL;

export interface ExperienceMeta extends Experience {
  /** Progress along all levels: 0 to 1, and above 1 with more points than the last level needs. */
  experienceTrackProgress: number;
  experienceMaxPoints: number;
  experienceMaxLevel: number;
}

/** The level that a total of points stands for, and how far it is to the next one. */
export function getExperienceMeta(value: unknown): ExperienceMeta {
  const points = normalizeExperiencePoints(value);
  const level = Math.min(EXPERIENCE_MAX_LEVEL, Math.floor(points / EXPERIENCE_XP_PER_LEVEL) + 1);
  const isTop = level === EXPERIENCE_MAX_LEVEL;
  const inLevel = isTop ? EXPERIENCE_XP_PER_LEVEL : points % EXPERIENCE_XP_PER_LEVEL;
  return {
    experiencePoints: points,
    experienceLevel: level,
    experienceInLevel: inLevel,
    experienceRequiredForNextLevel: isTop ? 0 : EXPERIENCE_XP_PER_LEVEL,
    experienceToNextLevel: EXPERIENCE_XP_PER_LEVEL - inLevel,
    experienceProgress: inLevel / EXPERIENCE_XP_PER_LEVEL,
    experienceTrackProgress: points / EXPERIENCE_MAX_POINTS,
    experienceMaxPoints: EXPERIENCE_MAX_POINTS,
    experienceMaxLevel: EXPERIENCE_MAX_LEVEL,
  };
}

/** The same as it is written on a page. */
export function describeExperience(points: unknown) {
  const meta = getExperienceMeta(points);
  return {
    level: meta.experienceLevel,
    /** Of the level's own way, 0 to 100. */
    percent: Math.round(meta.experienceProgress * 100),
    points: formatAmount(meta.experiencePoints),
    inLevel: formatAmount(meta.experienceInLevel),
    required: formatAmount(meta.experienceRequiredForNextLevel),
    toNext: formatAmount(meta.experienceToNextLevel),
  };
}

/** Missing and unreadable points count as 0. */
function normalizeExperiencePoints(value: unknown): number {
  const points = Math.floor(Number(value));
  return Number.isFinite(points) ? Math.max(0, points) : 0;
}
