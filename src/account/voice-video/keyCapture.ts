import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { composesWord } from "../../ui/composesWord";

export interface KeyCapture {
  readonly isCapturing: boolean;
  /** The next key pressed is taken, whatever has the focus. Escape takes none. */
  readonly begin: () => void;
  readonly stop: () => void;
}

export function createKeyCapture(onKey: (code: string) => void): StoreApi<KeyCapture> {
  return createStore<KeyCapture>((set, get) => {
    let listening = new AbortController();

    function take(event: KeyboardEvent): void {
      if (composesWord(event)) return;
      swallow(event);
      // The key that has begun this is still held.
      if (event.repeat) return;
      get().stop();
      // Some browsers press the focused button only when the key is let go.
      window.addEventListener("keyup", swallow, { capture: true, once: true });
      if (event.code !== "Escape") onKey(event.code);
    }

    return {
      isCapturing: false,
      begin() {
        if (get().isCapturing) return;
        listening = new AbortController();
        const { signal } = listening;
        const { stop } = get();
        // Ahead of all others, so that the key does nothing else.
        window.addEventListener("keydown", take, { capture: true, signal });
        window.addEventListener("blur", stop, { signal });
        document.addEventListener("visibilitychange", stop, { signal });
        set({ isCapturing: true });
      },
      stop() {
        listening.abort();
        set({ isCapturing: false });
      },
    };
  });
}

function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
