import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { refusalMessage } from "./refusal";

/**
 * A list that the service keeps, and how its reading stands: for lists that are read once and again when
 * an event says so. What a page merely reads anew each time it is shown is a `Reading`.
 */
export interface ServiceList<T> {
  /** The known list is kept while it is read again, and when that fails. */
  items: readonly T[];
  isLoaded: boolean;
  loading: boolean;
  /** Why the last reading failed. */
  error: string | null;
  /** Never fails. Asks the service only when the list is not known yet, or when forced. */
  load: (options?: { force?: boolean }) => Promise<void>;
  /** The list has changed: reads it again if anybody has asked for it. */
  reload: () => void;
  /** Another list is meant from now on: drops the answer under way, and what is known unless `keeps` it. */
  forget: (options?: { keeps?: boolean }) => void;
}

/**
 * What `ListState` shows of such a list. Events read it again and again, and one that is known to be empty
 * goes on saying so: only a reader who waits for it is told.
 */
export function readingOf({ isLoaded, loading, error, reload }: ServiceList<unknown>) {
  return { loading: loading && (!isLoaded || error !== null), error, onRetry: reload };
}

const NOTHING_KNOWN = { items: [], isLoaded: false, loading: false, error: null };

export function createServiceList<T>(
  /** Forced, it must not answer from what was read earlier. */
  request: (options: { force: boolean }) => Promise<readonly T[]>,
  /** Said when the service refuses without a word, or doesn't answer. */
  failure: string,
): StoreApi<ServiceList<T>> {
  /** There is one request at a time. When the list changes during it, another one follows. */
  let running: Promise<void> | null = null;
  let isOutdated = false;
  let isWanted = false;
  /** Grows when the list is forgotten. An answer from before is then dropped. */
  let visit = 0;

  return createStore<ServiceList<T>>((set, get) => {
    async function ask(isForced: boolean): Promise<void> {
      const during = visit;
      let force = isForced;
      set({ loading: true });
      do {
        isOutdated = false;
        const answer = await read(force);
        force = true;
        if (visit !== during) return;
        set({ ...answer, loading: isOutdated });
      } while (isOutdated);
      running = null;
    }

    async function read(force: boolean): Promise<Partial<ServiceList<T>>> {
      try {
        return { items: await request({ force }), isLoaded: true, error: null };
      } catch (refusal) {
        return { error: refusalMessage(refusal) ?? failure };
      }
    }

    return {
      ...NOTHING_KNOWN,
      load({ force = false } = {}) {
        isWanted = true;
        if (running) isOutdated ||= force;
        else if (force || !get().isLoaded) running = ask(force);
        return running ?? Promise.resolve();
      },
      reload() {
        if (isWanted) void get().load({ force: true });
      },
      forget({ keeps = false } = {}) {
        visit += 1;
        running = null;
        isWanted = false;
        set(keeps ? { loading: false } : NOTHING_KNOWN);
      },
    };
  });
}
