import { storedPreference } from "../storedPreference";

export const PREFERRED_TAG_STORAGE_KEY = "preferredTagLocal";

/** The guild tag that the signed-in user wears, kept for a service that has lost it. */
export const preferredTagChoice = storedPreference({
  key: PREFERRED_TAG_STORAGE_KEY,
  parse: normalizeTag,
});

export function normalizeTag(tag: string | null | undefined): string {
  return (tag ?? "").trim().toUpperCase();
}
