import { inOneTab } from "../../core/inOneTab";

export interface Ringtone {
  readonly stop: () => void;
}

/** Rings until it is stopped, in one tab of the browser; null where the platform plays no sound. */
export function createRingtone(): Ringtone | null {
  if (typeof Audio !== "function") return null;
  const sound = new Audio("/calling-me.wav");
  sound.loop = true;
  sound.volume = 0.45;
  const ending = new AbortController();
  const { signal } = ending;
  const stopped = new Promise<void>((resolve) => {
    signal.addEventListener("abort", () => resolve());
  });

  const ring = (): Promise<void> =>
    inOneTab(
      "ringtone",
      async () => {
        await sound.play();
        await stopped;
      },
      signal,
    );

  function retry(): void {
    ring().catch(() => {
      // It stays silent: the window on screen has to do.
    });
  }

  // A page that the user has not touched yet may make no sound, and the next tab rings.
  ring().catch(() => {
    window.addEventListener("pointerdown", retry, { signal, once: true });
    window.addEventListener("keydown", retry, { signal, once: true });
  });
  return {
    stop() {
      ending.abort();
      sound.pause();
      sound.currentTime = 0;
    },
  };
}
