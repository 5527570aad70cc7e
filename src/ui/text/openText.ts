import type { ReactNode } from "react";
import { createStore } from "zustand";

interface WholeText {
  readonly text: string;
  readonly draw: (part: string) => ReactNode;
}

interface OpenTextState {
  readonly shown: WholeText | null;
  readonly open: (shown: WholeText) => void;
  readonly close: () => void;
}

/**
 * The text that is being read in a window of its own. It belongs to the page as a whole: the message
 * that it was opened from may leave the drawn part of its list meanwhile.
 */
export const openText = createStore<OpenTextState>((set) => ({
  shown: null,
  open: (shown) => set({ shown }),
  close: () => set({ shown: null }),
}));
