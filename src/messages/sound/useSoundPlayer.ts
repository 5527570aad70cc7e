import { useEffect, useState } from "react";
import { decodeSound } from "./decodedSounds";
import type { DecodedSound } from "./decodedSounds";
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
  toggle: () => void;
  seek: (seconds: number) => void;
}

interface Options {
  sounds: PlaceSounds;
  playbackRate: number;
  wanted: boolean;
  /** It can't be had, or is no sound. */
  onMissing: () => void;
}

/** Follows one sound, which may be playing already, and decodes its file as soon as that is `wanted`. */
export function useSoundPlayer(
  source: string,
  { sounds, playbackRate, wanted, onMissing }: Options,
): SoundPlayer {
  const [audio] = useState(() => sounds.soundAt(source));
  const [decoded, setDecoded] = useState<DecodedSound | null>(null);
  const [readDuration, setReadDuration] = useState(() => resolveMediaDuration(audio));
  const [time, setTime] = useState(audio.currentTime);
  const [isPlaying, setPlaying] = useState(!audio.paused);

  useEffect(() => {
    if (!wanted) {
      return undefined;
    }
    const abort = new AbortController();
    void decodeSound(source, abort.signal).then((sound) => {
      if (abort.signal.aborted) return;
      setDecoded(sound);
      if (sound?.indexed) goOnFrom(audio, sound.indexed);
      // Not before: Chromium plays no sound without an index once it has read its head alone.
      Object.assign(audio, { preload: sound ? "metadata" : "auto" });
    });
    return () => abort.abort();
  }, [audio, source, wanted]);

  useEffect(() => {
    // The second is taken over by what it goes on from.
    Object.assign(audio, { playbackRate, defaultPlaybackRate: playbackRate });
  }, [audio, playbackRate]);

  useEffect(() => {
    const measure = (): void => setReadDuration((known) => resolveMediaDuration(audio) ?? known);
    const follow = (): void => {
      measure();
      setTime(audio.currentTime);
      setPlaying(!audio.paused);
    };
    const listening = new AbortController();
    const { signal } = listening;
    for (const event of ["loadedmetadata", "durationchange", "canplay"]) {
      audio.addEventListener(event, measure, { signal });
    }
    for (const event of ["timeupdate", "play", "pause", "ended"]) {
      audio.addEventListener(event, follow, { signal });
    }
    audio.addEventListener("error", onMissing, { signal });
    return () => listening.abort();
  }, [audio, onMissing]);

  return {
    waveform: decoded?.waveform ?? null,
    // Browsers may take for the whole what they have got of it so far, and may lose some of what they decode.
    duration: Math.max(decoded?.duration ?? 0, readDuration ?? 0) || null,
    time,
    isPlaying,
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

/** Lets a sound go on where it is, from another copy of its file. */
function goOnFrom(audio: HTMLAudioElement, address: string): void {
  if (audio.src === address) return;
  const { currentTime, paused } = audio;
  Object.assign(audio, { src: address, currentTime });
  if (!paused) audio.play().catch(() => undefined);
}
