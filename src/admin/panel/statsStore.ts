import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getAdminStats } from "../../core/api/administration";
import type { AdminStats } from "../../core/api/administration";
import type { Clock } from "../../core/clock";

export const POLL_MS = 15_000;

export interface StatsState extends AdminStats {
  /** Asks now and again and again, until the result is called. */
  start: () => () => void;
}

/** How many people the service has. */
export function createStats(clock: Clock): StoreApi<StatsState> {
  return createStore<StatsState>((set) => {
    const load = (): void =>
      void getAdminStats().then(set, () => {
        // The last numbers stay, and the next poll tells better ones.
      });
    return {
      totalUsers: 0,
      onlineUsers: 0,
      start() {
        load();
        return clock.every(POLL_MS, load);
      },
    };
  });
}
