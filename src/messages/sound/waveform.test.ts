/*
 * Checks bar heights against small hand-made sounds, and the name-based pattern against fixed
 * numbers.
 */
import { expect, it } from "vitest";
import { buildFallbackWaveform, buildWaveform } from "./waveform";

const decoded = (...samples: number[]) => ({
  numberOfChannels: 1,
  getChannelData: () => new Float32Array(samples),
});

it("the loudest bar of a sound is full, and silence can still be seen", () => {
  // Five samples over two bars give blocks of two: peaks 0.5 and 0.1, scaled to 1 and 0.2. The
  // leftover 0.9 is never read.
  expect(buildWaveform(decoded(0.25, -0.5, 0, 0.1, 0.9), 2)).toEqual(
    [1, 0.2].map((bar) => expect.closeTo(bar)),
  );
  // More bars than samples: blocks stay one sample long, and empty bars get the 0.06 floor.
  expect(buildWaveform(decoded(0.5, 0.25), 4)).toEqual([1, 0.5, 0.06, 0.06]);
  expect(buildWaveform(decoded(0, 0, 0), 3)).toEqual([0.06, 0.06, 0.06]);
  expect(buildWaveform(decoded())).toBeNull();
});

it("a file keeps its pattern until its sound is known", () => {
  const bars = buildFallbackWaveform("abc");
  expect(bars).toHaveLength(48);
  expect(bars.slice(0, 4)).toEqual(
    [0.2968, 0.6704, 0.676, 0.4608].map((bar) => expect.closeTo(bar)),
  );
  expect(buildFallbackWaveform("")).toEqual(buildFallbackWaveform("audio"));
});
