import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { attempt } from "./attempt";
import { newestReply } from "./newestReply";

/**
 * What the service keeps and a screen shows, a list most often, and how its reading stands. `ListState` draws
 * it: `<ListState {...reading} onRetry={reading.load} ... />`.
 */
export interface Reading<T> {
  /** As last read: it stays while it is read again, and when that fails. */
  readonly value: T;
  readonly isLoaded: boolean;
  /** Somebody waits for it; also before the first request. */
  readonly loading: boolean;
  /** Why the last reading failed. */
  readonly error: string | null;
  /** Asks now: of several requests the latest counts. Never fails; resolves to whether that one has succeeded. */
  readonly load: () => Promise<boolean>;
  /** The same, unless it is known or on its way. */
  readonly loadOnce: () => Promise<boolean>;
  /**
   * For events that tell of a change. Asks only for what somebody has wanted, never twice at a time, and shows
   * that only where nothing is known or the reader was told of a failure.
   */
  readonly reload: () => void;
  /** For what was changed here: an answer that is on its way may be older, and is asked for again. */
  readonly change: (update: (value: T) => T) => void;
  /** Something else is meant from now on. */
  readonly forget: () => void;
}

interface Dependencies<T> {
  initial: T;
  read: () => Promise<T>;
  /** Said when the service refuses without a word, or doesn't answer. */
  failure: string;
  /** When it fails, nothing stays that was found for another question. */
  isSearch?: boolean;
}

export function createReading<T>({
  initial,
  read,
  failure,
  isSearch = false,
}: Dependencies<T>): StoreApi<Reading<T>> {
  const begin = newestReply();
  let running: Promise<boolean> | null = null;
  /** It has changed since the request that runs began. */
  let isOutdated = false;
  const nothingKnown = { value: initial, isLoaded: false, loading: true, error: null };

  return createStore<Reading<T>>((set, get) => {
    function ask({ isQuiet = false } = {}): Promise<boolean> {
      isOutdated = false;
      const request: Promise<boolean> = attempt(read, {
        isCurrent: begin(),
        show({ busy, error }) {
          if (!busy)
            set({ loading: false, error, ...(isSearch && error !== null && { value: initial }) });
          else if (!isQuiet) set({ loading: true, error: null });
          else if (!get().isLoaded || get().error !== null) set({ loading: true });
        },
        failure,
        take: (value) => set({ value, isLoaded: true }),
      }).then((isDone) => {
        if (running !== request) return running ?? isDone;
        if (isOutdated) return ask({ isQuiet: true });
        running = null;
        return isDone;
      });
      running = request;
      return request;
    }

    return {
      ...nothingKnown,
      load: () => ask(),
      loadOnce: () => running ?? (get().isLoaded ? Promise.resolve(true) : ask()),
      reload() {
        const { isLoaded, error } = get();
        if (running) isOutdated = true;
        else if (isLoaded || error !== null) void ask({ isQuiet: true });
      },
      change(update) {
        set({ value: update(get().value) });
        if (running) void ask({ isQuiet: true });
      },
      forget() {
        begin();
        running = null;
        set(nothingKnown);
      },
    };
  });
}
