/** What is no sound to the browser says so at once; a phone that saves power may never say anything. */
const PATIENCE_MS = 5000;

/** How long a sound lasts, in seconds, without decoding it. */
export function measureSound(file: Blob, signal: AbortSignal): Promise<number | null> {
  const address = URL.createObjectURL(file);
  const audio = document.createElement("audio");
  const listening = new AbortController();
  return new Promise<number | null>((resolve) => {
    const giveUp = (): void => resolve(null);
    const read = (): void => resolve(Number.isFinite(audio.duration) ? audio.duration : null);
    const timer = setTimeout(giveUp, PATIENCE_MS);
    const options = { signal: listening.signal };
    listening.signal.addEventListener("abort", () => clearTimeout(timer));
    signal.addEventListener("abort", giveUp, options);
    audio.addEventListener("error", giveUp, options);
    audio.addEventListener("durationchange", read, options);
    audio.preload = "metadata";
    audio.src = address;
  }).finally(() => {
    listening.abort();
    audio.removeAttribute("src");
    URL.revokeObjectURL(address);
  });
}
