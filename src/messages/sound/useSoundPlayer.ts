import { useEffect, useRef, useState } from "react";
import type { RefObject } from "react";
import { decodeSound } from "./decodedSounds";
import { resolveMediaDuration } from "./durations";
import type { Waveform } from "./waveform";

interface SoundPlayer {
  audioRef: RefObject<HTMLAudioElement | null>;
  /** From the decoded file; null until then, and for good when it can't be had. */
  waveform: Waveform | null;
  /** In seconds, like `time`; null while unknown. */
  duration: number | null;
  time: number;
  isPlaying: boolean;
  hasFailed: boolean;
  toggle: () => void;
  seek: (seconds: number) => void;
  /** For the element of `audioRef`, which does the playing. */
  audioEvents: {
    onLoadedMetadata: () => void;
    onDurationChange: () => void;
    onCanPlay: () => void;
    onTimeUpdate: () => void;
    onPlay: () => void;
    onPause: () => void;
    onEnded: () => void;
    onError: () => void;
  };
}

/** Follows one audio element and decodes its file as soon as that is `wanted`. */
export function useSoundPlayer(
  source: string,
  { playbackRate, wanted }: { playbackRate: number; wanted: boolean },
): SoundPlayer {
  const audioRef = useRef<HTMLAudioElement>(null);
  const [waveform, setWaveform] = useState<Waveform | null>(null);
  const [duration, setDuration] = useState<number | null>(null);
  const [time, setTime] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  const [hasFailed, setFailed] = useState(false);

  useEffect(() => {
    if (!wanted) {
      return undefined;
    }
    const abort = new AbortController();
    void decodeSound(source, abort.signal).then((sound) => {
      if (!sound || abort.signal.aborted) return;
      setWaveform(sound.waveform);
      if (sound.duration) setDuration(sound.duration);
    });
    return () => abort.abort();
  }, [source, wanted]);

  useEffect(() => {
    if (audioRef.current) {
      audioRef.current.volume = 1;
      audioRef.current.playbackRate = playbackRate;
    }
  }, [source, playbackRate]);

  function readDuration(): void {
    const read = audioRef.current && resolveMediaDuration(audioRef.current);
    // Readings differ by less than anyone can hear from one event to the next.
    setDuration((known) =>
      read === null || (known !== null && Math.abs(known - read) < 0.01) ? known : read,
    );
  }

  return {
    audioRef,
    waveform,
    duration,
    time,
    isPlaying,
    hasFailed,
    toggle() {
      const audio = audioRef.current;
      if (!audio?.paused) {
        audio?.pause();
        return;
      }
      // The browser may refuse to start; the button then goes on offering it.
      audio.play().catch(() => undefined);
    },
    seek(seconds) {
      if (audioRef.current && Number.isFinite(seconds)) {
        audioRef.current.currentTime = seconds;
        setTime(seconds);
      }
    },
    audioEvents: {
      onLoadedMetadata: readDuration,
      onDurationChange: readDuration,
      onCanPlay: readDuration,
      onTimeUpdate() {
        readDuration();
        setTime(audioRef.current?.currentTime ?? 0);
      },
      onPlay: () => setPlaying(true),
      onPause: () => setPlaying(false),
      onEnded: () => setPlaying(false),
      onError: () => setFailed(true),
    },
  };
}
