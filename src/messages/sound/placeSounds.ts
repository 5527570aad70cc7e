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
  const begun = new Map<string, HTMLAudioElement>();

  return {
    soundAt(address) {
      const known = begun.get(address);
      if (known) return known;
      const audio = new Audio();
      audio.preload = "none";
      audio.src = address;
      audio.addEventListener("play", () => begun.set(address, audio));
      audio.addEventListener("ended", () => begun.delete(address));
      return audio;
    },
    end() {
      for (const audio of begun.values()) audio.pause();
      begun.clear();
    },
  };
}
