import type { StoreApi } from "zustand";
import type { Reading } from "../core/api/reading";

/** Takes out of a list what the service keeps no longer. */
export function dropItem<T>(
  list: StoreApi<Reading<readonly T[]>>,
  isGone: (item: T) => boolean,
): void {
  const { value, loading, load } = list.getState();
  list.setState({ value: value.filter((item) => !isGone(item)) });
  // What is being read may still hold it.
  if (loading) void load();
}
