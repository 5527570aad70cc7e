import { storedPreference } from "../storedPreference";

/** The guild tag that the user has chosen here, as long as the service has not answered. */
export const preferredTagChoice = storedPreference({
  key: "preferredTagLocal",
  parse: normalizeTag,
});

export function normalizeTag(tag: string | null | undefined): string {
  return (tag ?? "").trim().toUpperCase();
}
