import { describeExperience } from "../core/people/experience";
import { useAuth } from "../core/session/AuthProvider";

/** The user's level and how far it is to the next one, written out. */
export function useOwnExperience() {
  return describeExperience(useAuth((auth) => auth.user?.experiencePoints));
}
