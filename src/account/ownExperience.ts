import { formatAmount } from "../core/amounts";
import { getExperienceMeta } from "../core/people/experience";
import { useAuth } from "../core/session/AuthProvider";

/** The user's level and how far it is to the next one, written out. */
export function useOwnExperience() {
  const meta = getExperienceMeta(useAuth((auth) => auth.user?.experiencePoints));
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
