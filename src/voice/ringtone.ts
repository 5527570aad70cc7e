export interface Ringtone {
  readonly stop: () => void;
}

/** Rings until it is stopped; null where the platform plays no sound. */
export function createRingtone(): Ringtone | null {
  if (typeof Audio !== "function") return null;
  const sound = new Audio("/calling-me.wav");
  sound.loop = true;
  sound.volume = 0.45;
  const ringing = new AbortController();

  function retry(): void {
    stopWaiting.abort();
    sound.play().catch(() => {
      // The platform stays silent; the window on screen has to do.
    });
  }
  // Before the user has touched the page a browser plays nothing.
  const stopWaiting = new AbortController();
  const signal = AbortSignal.any([ringing.signal, stopWaiting.signal]);
  sound.play().catch(() => {
    window.addEventListener("pointerdown", retry, { signal });
    window.addEventListener("keydown", retry, { signal });
  });

  return {
    stop() {
      ringing.abort();
      sound.pause();
      sound.currentTime = 0;
    },
  };
}
