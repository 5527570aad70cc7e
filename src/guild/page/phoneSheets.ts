import { createStore } from "zustand";
import type { StoreApi } from "zustand";

export type PhoneSheet = "channels" | "members";

/** On a phone the columns beside the open channel wait in sheets, of which one can be open. */
export interface PhoneSheets {
  readonly current: PhoneSheet | null;
  readonly open: (sheet: PhoneSheet) => void;
  readonly close: () => void;
}

export function createPhoneSheets(): StoreApi<PhoneSheets> {
  return createStore<PhoneSheets>((set) => ({
    current: null,
    open: (current) => set({ current }),
    close: () => set({ current: null }),
  }));
}
