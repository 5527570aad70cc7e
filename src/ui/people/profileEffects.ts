/*
 * Maps an effect's key to the class and the row variant that make up its look. The other lookups
 * go through getProfileEffectMeta, so a missing or unknown key gives the same answer throughout:
 * an empty class, the variant "none" and false.
 */
import "./profileEffects.css";

/** The look that a bought effect gives to a user's name, card and row in the member list. */
export interface ProfileEffectMeta {
  key: string;
  themeClassName: string;
  memberListVariant: string;
}

export const PROFILE_EFFECTS: Readonly<Record<string, ProfileEffectMeta>> = {
  midnightOrbit: {
    key: "midnightOrbit",
    themeClassName: "profile-effect--ember-drake",
    memberListVariant: "ember",
  },
};

export function getProfileEffectMeta(
  effectKey: string | null | undefined,
): ProfileEffectMeta | null {
  const key = String(effectKey ?? "").trim();
  // Without the check for own keys, "toString" would find what the object inherits.
  return Object.hasOwn(PROFILE_EFFECTS, key) ? (PROFILE_EFFECTS[key] ?? null) : null;
}

export function getProfileEffectThemeClass(effectKey: string | null | undefined): string {
  return getProfileEffectMeta(effectKey)?.themeClassName ?? "";
}

export function getProfileEffectMemberVariant(effectKey: string | null | undefined): string {
  return getProfileEffectMeta(effectKey)?.memberListVariant ?? "none";
}

export function hasProfileEffect(effectKey: string | null | undefined): boolean {
  return getProfileEffectMeta(effectKey) !== null;
}
