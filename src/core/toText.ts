/** Any value as a text; "" for null, undefined and values that can't be converted. */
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

/** The message of a thrown value, or the value itself as a text. */
export function errorText(error: unknown): string {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === "string" ? message : toText(error);
}
