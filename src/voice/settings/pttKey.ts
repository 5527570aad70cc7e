const SHORT_NAMES: Record<string, string> = { "": "V", Escape: "Esc" };

/** The short label of a push-to-talk key, given by its `KeyboardEvent.code`. */
export function formatPttKey(code: string | null | undefined): string {
  const key = code ?? "";
  return SHORT_NAMES[key] ?? key.replace(/^(Key|Digit)/, "");
}
