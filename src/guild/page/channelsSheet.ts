import { createStore } from "zustand";
import type { StoreApi } from "zustand";

/** The sheet in which the channels wait on a phone. */
export interface ChannelsSheet {
  readonly isOpen: boolean;
  readonly open: () => void;
  readonly close: () => void;
}

export function createChannelsSheet(): StoreApi<ChannelsSheet> {
  return createStore<ChannelsSheet>((set) => ({
    isOpen: false,
    open: () => set({ isOpen: true }),
    close: () => set({ isOpen: false }),
  }));
}
