import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { attempt } from "./attempt";
import { newestReply } from "./newestReply";

/**
 * Something that a page reads from the service each time it is shown. A list that follows events, or that
 * several screens share, is a `ServiceList`.
 */
export interface Reading<T> {
  /** As last read: it stays while it is read again, and when that fails. */
  readonly value: T;
  /** Also before the first request. */
  readonly loading: boolean;
  readonly error: string | null;
  /** Never fails. Of several requests at once the latest counts. */
  readonly load: () => Promise<boolean>;
}

interface Dependencies<T> {
  initial: T;
  read: () => Promise<T>;
  /** Said when the service refuses without a word, or doesn't answer. */
  failure: string;
}

/** `ListState` shows it: `<ListState {...reading} onRetry={reading.load} ... />`. */
export function createReading<T>({
  initial,
  read,
  failure,
}: Dependencies<T>): StoreApi<Reading<T>> {
  const begin = newestReply();
  return createStore<Reading<T>>((set) => ({
    value: initial,
    loading: true,
    error: null,
    load: () =>
      attempt(read, {
        show: ({ busy, error }) => set({ loading: busy, error }),
        failure,
        take: (value) => set({ value }),
        isCurrent: begin(),
      }),
  }));
}
