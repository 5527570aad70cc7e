/** Fields of the update feed and of the shell may be missing and of any type. */

export function readText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

/** The whole number at the start of a text; 0 when there is none. */
export function parseNumeric(value: unknown): number {
  return Number.parseInt(readText(value), 10) || 0;
}
