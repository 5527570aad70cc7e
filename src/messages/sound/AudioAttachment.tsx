/*
 * Draws the player of a message's sound, or a line of text while there is no address or once the
 * sound has failed. AudioAttachment resolves the address and holds the failure; Player takes time,
 * length and waveform from useSoundPlayer and hands clicks and slides back to it. The audio
 * element comes from `sounds` and not from the row, so a row that is mounted again finds a sound
 * that is still playing.
 */
import { useMemo, useRef } from "react";
import type { CSSProperties } from "react";
import { buildApiUrl } from "../../core/api/buildApiUrl";
import { formatDuration } from "./durations";
import type { PlaceSounds } from "./placeSounds";
import { Slider } from "../../ui/Slider";
import { useMissing } from "../../ui/useMissing";
import { useNearView } from "../../ui/useNearView";
import { useSoundPlayer } from "./useSoundPlayer";
import { buildFallbackWaveform } from "./waveform";
import "./AudioAttachment.css";

interface Props {
  sounds: PlaceSounds;
  /** A path that the API serves, or an absolute address. */
  url: string | null | undefined;
  /**
   * Goes into the player's key and is the first choice for its seed, so a new name mounts the
   * player afresh.
   */
  name?: string | null;
  className?: string;
  playbackRate?: number;
}

/** Plays the sound of a message. */
export function AudioAttachment({ sounds, url, name, className = "", playbackRate = 1 }: Props) {
  const source = buildApiUrl(url);
  // `noteMissing` travels through Player to useSoundPlayer, which calls it on the audio element's
  // `error` event.
  const [isMissing, noteMissing] = useMissing(source, "audio");
  return (
    <div className={`audio-attachment ${className}`}>
      {source && isMissing && <p className="muted">Не удалось загрузить аудио</p>}
      {source && !isMissing && (
        // The key starts another sound afresh, without the time of the last one.
        <Player
          key={`${source} ${name}`}
          sounds={sounds}
          source={source}
          seed={name || source}
          playbackRate={playbackRate}
          onMissing={noteMissing}
        />
      )}
      {!source && <p className="muted">Загружаем аудио...</p>}
    </div>
  );
}

interface PlayerProps {
  sounds: PlaceSounds;
  source: string;
  /** Gives the pattern shown until the sound itself is known. */
  seed: string;
  playbackRate: number;
  onMissing: () => void;
}

function Player({ source, seed, ...options }: PlayerProps) {
  const boxRef = useRef<HTMLDivElement>(null);
  const isNear = useNearView(boxRef);
  // The file is fetched and decoded only while the row is near the view; when `wanted` turns
  // false, a fetch under way is aborted.
  const player = useSoundPlayer(source, { ...options, wanted: isNear });
  const fallback = useMemo(() => buildFallbackWaveform(seed), [seed]);
  const { isPlaying, duration, time } = player;
  // A sound that can't be decoded, or is too long for it, keeps the fallback pattern for good.
  const waveform = player.waveform ?? fallback;
  // An unknown length gives 0 instead of a division by null, and the cap holds when the time runs
  // past the length known so far.
  const progress = duration ? Math.min(1, time / duration) : 0;
  // Rounded down, so a bar counts once it is passed in full: 3 of 12 seconds with 40 bars gives
  // 0.25, and bars 0 to 9 are marked.
  const playedBars = Math.floor(progress * waveform.length);
  return (
    <div ref={boxRef} className={`audio-player ${isPlaying ? "is-playing" : ""}`}>
      <button
        type="button"
        className="audio-toggle"
        aria-label="Проиграть"
        aria-pressed={isPlaying}
        onClick={player.toggle}
      >
        {isPlaying ? "⏸" : "▶"}
      </button>
      <div className="audio-waveform" aria-hidden>
        {waveform.map((height, bar) => (
          <i
            key={bar}
            className={bar < playedBars ? "is-played" : undefined}
            style={{ height: `${Math.round(height * 100)}%`, "--bar": bar } as CSSProperties}
          />
        ))}
      </div>
      <div className="audio-track" style={{ "--progress": progress } as CSSProperties}>
        <Slider
          aria-label="Перемотка аудио"
          aria-valuetext={formatDuration(time)}
          min={0}
          max={duration ?? 0}
          step={0.01}
          value={duration ? Math.min(time, duration) : 0}
          onSlide={player.seek}
        />
      </div>
      <span className="audio-time">
        {formatDuration(time)}
        {duration ? ` / ${formatDuration(duration)}` : ""}
      </span>
    </div>
  );
}
