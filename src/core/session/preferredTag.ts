import { storedPreference } from "../storedPreference";

/** A copy of the guild tag that the user has chosen, sent again when the service has lost it. */
export const preferredTagChoice = storedPreference({
  key: "preferredTagLocal",
  parse: normalizeTag,
});

export function normalizeTag(tag: string | null | undefined): string {
  return (tag ?? "").trim().toUpperCase();
}
