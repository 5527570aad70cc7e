import { useEffect, useState } from "react";
import { decodeSound } from "./decodedSounds";
import { resolveMediaDuration } from "./durations";
import type { PlaceSounds } from "./placeSounds";
import type { Waveform } from "./waveform";

interface SoundPlayer {
  /** From the decoded file; null until then, and for good when it can't be had. */
  waveform: Waveform | null;
  /** In seconds, like `time`; null while unknown. */
  duration: number | null;
  time: number;
  isPlaying: boolean;
  hasFailed: boolean;
  toggle: () => void;
  seek: (seconds: number) => void;
}

interface Options {
  sounds: PlaceSounds;
  playbackRate: number;
  wanted: boolean;
}

/** Follows one sound, which may be playing already, and decodes its file as soon as that is `wanted`. */
export function useSoundPlayer(
  source: string,
  { sounds, playbackRate, wanted }: Options,
): SoundPlayer {
  const [audio] = useState(() => sounds.soundAt(source));
  const [waveform, setWaveform] = useState<Waveform | null>(null);
  const [duration, setDuration] = useState(() => resolveMediaDuration(audio));
  const [time, setTime] = useState(audio.currentTime);
  const [isPlaying, setPlaying] = useState(!audio.paused);
  const [hasFailed, setFailed] = useState(false);

  useEffect(() => {
    if (!wanted) {
      return undefined;
    }
    Object.assign(audio, { preload: "metadata" });
    const abort = new AbortController();
    void decodeSound(source, abort.signal).then((sound) => {
      if (!sound || abort.signal.aborted) return;
      setWaveform(sound.waveform);
      if (sound.duration) setDuration(sound.duration);
    });
    return () => abort.abort();
  }, [audio, source, wanted]);

  useEffect(() => {
    Object.assign(audio, { playbackRate });
  }, [audio, playbackRate]);

  useEffect(() => {
    const readDuration = (): void => {
      const read = resolveMediaDuration(audio);
      // Readings differ by less than anyone can hear from one event to the next.
      setDuration((known) =>
        read === null || (known !== null && Math.abs(known - read) < 0.01) ? known : read,
      );
    };
    const follow = (): void => {
      readDuration();
      setTime(audio.currentTime);
      setPlaying(!audio.paused);
    };
    const listening = new AbortController();
    const { signal } = listening;
    for (const event of ["loadedmetadata", "durationchange", "canplay"]) {
      audio.addEventListener(event, readDuration, { signal });
    }
    for (const event of ["timeupdate", "play", "pause", "ended"]) {
      audio.addEventListener(event, follow, { signal });
    }
    audio.addEventListener("error", () => setFailed(true), { signal });
    return () => listening.abort();
  }, [audio]);

  return {
    waveform,
    duration,
    time,
    isPlaying,
    hasFailed,
    toggle() {
      if (!audio.paused) {
        audio.pause();
        return;
      }
      // The browser may refuse to start; the button then goes on offering it.
      audio.play().catch(() => undefined);
    },
    seek(seconds) {
      if (!Number.isFinite(seconds)) return;
      Object.assign(audio, { currentTime: seconds });
      setTime(seconds);
    },
  };
}
