import { createStore } from "zustand";
import type { StoreApi } from "zustand";

/** What the last change was refused for. It stays in sight whichever tab is open. */
export interface ErrorLine {
  error: string | null;
  showError: (error: string | null) => void;
}

export function createErrorLine(): StoreApi<ErrorLine> {
  return createStore<ErrorLine>((set) => ({
    error: null,
    showError: (error) => set({ error }),
  }));
}
