import { storedPreference } from "../core/storedPreference";

/** Codes are upper case wherever they are shown or sent. */
export function normalizeReferral(value: string | null | undefined): string | null {
  return value?.trim().toUpperCase() || null;
}

/** The code of whoever invited the reader; it stays until a registration has succeeded. */
export const referralCode = storedPreference<string | null>({
  key: "referralCode",
  parse: normalizeReferral,
});
