import { useEffect } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Reading } from "../core/api/reading";

/** Reads anew whenever the view that asks appears, and when `subject` changes under it. */
export function useShownReading<T>(
  reading: StoreApi<Reading<T>>,
  subject: unknown = null,
): Reading<T> {
  useEffect(() => void reading.getState().load(), [reading, subject]);
  return useStore(reading);
}
