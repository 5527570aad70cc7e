import type { Reading } from "../core/api/reading";

/** How many there are; three dots while a list may be empty only because it could not be read yet. */
export function knownCount({
  value,
  loading,
  error,
}: Pick<Reading<readonly unknown[]>, "value" | "loading" | "error">): number | "…" {
  return value.length === 0 && (loading || error !== null) ? "…" : value.length;
}
