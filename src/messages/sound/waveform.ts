import { clamp } from "../../core/clamp";

const BAR_COUNT = 48;

/** Heights of a waveform's bars, as parts of the full height. */
export type Waveform = readonly number[];

/** What `AudioBuffer` offers of a decoded sound. */
type DecodedAudio = Pick<AudioBuffer, "getChannelData" | "numberOfChannels">;

/** The loudest moment of each bar's time, the loudest bar being full; null for an empty sound. */
export function buildWaveform(audio: DecodedAudio, bars = BAR_COUNT): Waveform | null {
  const samples = audio.numberOfChannels > 0 ? audio.getChannelData(0) : new Float32Array();
  if (samples.length === 0) {
    return null;
  }
  const block = Math.max(1, Math.floor(samples.length / bars));
  const peaks = Array.from({ length: bars }, (_, bar) =>
    // Reading past the end of a short sound gives an empty range, and silence.
    samples
      .subarray(bar * block, (bar + 1) * block)
      .reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0),
  );
  const loudest = Math.max(...peaks) || 1;
  return peaks.map((peak) => clamp(peak / loudest, 0.06, 1));
}

/** A pattern that looks like sound and is always the same for a file's name. */
export function buildFallbackWaveform(seed: string, bars = BAR_COUNT): Waveform {
  let value = 0;
  for (let index = 0; index < (seed || "audio").length; index += 1) {
    value = (Math.imul(value, 31) + (seed || "audio").charCodeAt(index)) >>> 0;
  }
  value ||= 1;
  return Array.from({ length: bars }, () => {
    value = (Math.imul(value, 1664525) + 1013904223) >>> 0;
    return clamp(0.2 + 0.8 * ((value % 1000) / 1000), 0.12, 1);
  });
}
