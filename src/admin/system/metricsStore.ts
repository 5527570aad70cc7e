import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { newestReply } from "../../core/api/newestReply";
import { getMetrics } from "../../core/api/systemHealth";
import type { MetricsSnapshot } from "../../core/api/systemHealth";
import type { Clock } from "../../core/clock";
import { POLL_MS } from "../panel/statsStore";

/** How fast the service answers and how well voice comes through. */
export interface MetricsState extends AttemptState {
  /** Stays while a newer one is on its way, so that nobody loses his place in it. */
  readonly metrics: MetricsSnapshot | null;
  readonly load: () => Promise<void>;
  /** Begins a new window of measuring. */
  readonly reset: () => Promise<void>;
  /** Asks now and again and again, until the result is called. */
  readonly start: () => () => void;
}

export function createMetrics(clock: Clock): StoreApi<MetricsState> {
  const begin = newestReply();
  return createStore<MetricsState>((set) => {
    async function read({ reset = false, isPoll = false } = {}): Promise<void> {
      await attempt(() => getMetrics({ reset }), {
        failure: "Не удалось загрузить метрики.",
        isCurrent: begin(),
        // Nobody sees a poll until it has something to tell.
        show: (state) => set(isPoll && state.busy ? {} : state),
        take: (metrics) => set({ metrics }),
      });
    }

    return {
      metrics: null,
      busy: false,
      error: null,
      load: () => read(),
      reset: () => read({ reset: true }),
      start() {
        void read();
        return clock.every(POLL_MS, () => void read({ isPoll: true }));
      },
    };
  });
}
