/** Any value as a text; nothing, and what can't be written out, is the empty one. */
export function toText(value: unknown): string {
  if (typeof value === "string") {
    return value;
  }
  try {
    return value === null || value === undefined ? "" : String(value as number);
  } catch {
    return "";
  }
}
