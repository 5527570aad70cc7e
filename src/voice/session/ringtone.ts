export interface Ringtone {
  readonly stop: () => void;
}

/** Rings until it is stopped; null where the platform plays no sound. */
export function createRingtone(): Ringtone | null {
  if (typeof Audio !== "function") return null;
  const sound = new Audio("/calling-me.wav");
  sound.loop = true;
  sound.volume = 0.45;
  const waiting = new AbortController();

  function retry(): void {
    waiting.abort();
    sound.play().catch(() => {
      // It stays silent: the window on screen has to do.
    });
  }

  // A page that the user has not touched yet may make no sound.
  sound.play().catch(() => {
    window.addEventListener("pointerdown", retry, { signal: waiting.signal });
    window.addEventListener("keydown", retry, { signal: waiting.signal });
  });
  return {
    stop() {
      waiting.abort();
      sound.pause();
      sound.currentTime = 0;
    },
  };
}
