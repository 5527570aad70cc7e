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

/** What a thrown value says: its message, else itself. */
export function errorText(error: unknown): string {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === "string" ? message : toText(error);
}
