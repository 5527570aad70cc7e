import { matchesMedia } from "../../ui/matchesMedia";

const SHORT_NAMES: Record<string, string> = { "": "V", Escape: "Esc" };

/** The short label of a push-to-talk key, given by its `KeyboardEvent.code`. */
export function formatPttKey(code: string | null | undefined): string {
  const key = code ?? "";
  return SHORT_NAMES[key] ?? key.replace(/^(Key|Digit)/, "");
}

/** On a phone there is no key to hold, and whoever waited for one would never be heard. */
export function hasPushToTalk(): boolean {
  return !matchesMedia("(pointer: coarse)") || matchesMedia("(any-pointer: fine)");
}
