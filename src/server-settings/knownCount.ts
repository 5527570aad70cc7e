import type { Reading } from "../core/api/reading";

type ReadList = Pick<Reading<readonly unknown[]>, "value" | "loading" | "error">;

/** False while a list may be empty only because it could not be read yet. */
export function isKnown({ value, loading, error }: ReadList): boolean {
  return value.length > 0 || (!loading && error === null);
}

/** How many there are; three dots while nobody knows. */
export function knownCount(list: ReadList): number | "…" {
  return isKnown(list) ? list.value.length : "…";
}
