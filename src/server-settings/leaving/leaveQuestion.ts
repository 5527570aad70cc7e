import { createStore } from "zustand";
import type { StoreApi } from "zustand";

/** The way out of the guild, for every member. */
export interface LeaveQuestion {
  readonly isOpen: boolean;
  readonly ask: () => void;
  readonly close: () => void;
}

export function createLeaveQuestion(): StoreApi<LeaveQuestion> {
  return createStore<LeaveQuestion>((set) => ({
    isOpen: false,
    ask: () => set({ isOpen: true }),
    close: () => set({ isOpen: false }),
  }));
}
