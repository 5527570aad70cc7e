import { storedPreference } from "../storedPreference";

/** The guild tag that the signed-in user wears, kept for a service that has lost it. */
export const preferredTagChoice = storedPreference({
  key: "preferredTagLocal",
  parse: normalizeTag,
});

export function normalizeTag(tag: string | null | undefined): string {
  return (tag ?? "").trim().toUpperCase();
}
