/**
 * The sounds that were begun in the open place. They belong to their messages and not to the rows, which
 * go while the listener reads on.
 */
export interface PlaceSounds {
  readonly soundAt: (address: string) => HTMLAudioElement;
  /** Where a message has gone, or all of them with their place, nobody could stop its sound any more. */
  readonly keepOnly: (addresses: () => readonly string[]) => void;
}

export function createPlaceSounds(): PlaceSounds {
  /** With their addresses: several messages may carry the same file. */
  const begun = new Map<HTMLAudioElement, string>();

  return {
    soundAt(address) {
      for (const [audio, known] of begun) {
        if (known === address) return audio;
      }
      const audio = new Audio();
      audio.preload = "none";
      audio.src = address;
      const forget = (): void => void begun.delete(audio);
      audio.addEventListener("play", () => begun.set(audio, address));
      audio.addEventListener("ended", forget);
      // It would pass for one that plays: its row begins anew.
      audio.addEventListener("error", forget);
      return audio;
    },
    keepOnly(addresses) {
      if (begun.size === 0) return;
      const kept = new Set(addresses());
      for (const [audio, address] of begun) {
        if (kept.has(address)) continue;
        audio.pause();
        begun.delete(audio);
      }
    },
  };
}
