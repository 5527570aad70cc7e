/**
 * The sounds that were begun in the open place. They belong to it and not to their messages, which leave
 * the drawn part of the list while the listener reads on.
 */
export interface PlaceSounds {
  readonly soundAt: (address: string) => HTMLAudioElement;
  /** The place is left. */
  readonly end: () => void;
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
    end() {
      for (const audio of begun.keys()) audio.pause();
      begun.clear();
    },
  };
}
