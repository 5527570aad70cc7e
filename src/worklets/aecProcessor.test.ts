/*
 * Compares the echo canceller sample by sample with a slow, literal form of the same filter, then
 * checks its messages, its pass-through and its end. The sounds come from a seeded generator and
 * an artificial echo, and `run` feeds them in blocks of 128. The imitated thread has to be
 * imported first, because the processor's module extends and registers with its globals while it
 * loads.
 */
import { messagesOf, tell } from "./imitatedAudioThread.testing";
import { describe, expect, it } from "vitest";
import { AecProcessor } from "./aecProcessor";

const BLOCK = 128;

/** Even noise that is the same in every run. */
function noise(length: number, level: number, seed = 1): Float32Array {
  let state = seed;
  return Float32Array.from({ length }, () => {
    // The product stays below 2 to the power of 53, so the remainder is exact. A seed of zero
    // would stay zero.
    state = (state * 48_271) % 2_147_483_647;
    return (state / 2_147_483_647 - 0.5) * 2 * level;
  });
}

function echoOf(farEnd: Float32Array): Float32Array {
  // Two reflections, 30 and 71 samples late. Both fit into 96 taps, the shortest filter under
  // test. Before the start the index is negative and `??` gives silence.
  return farEnd.map((_, at) => 0.4 * (farEnd[at - 30] ?? 0) + 0.2 * (farEnd[at - 71] ?? 0));
}

function energy(sound: Float32Array): number {
  return sound.reduce((sum, sample) => sum + sample ** 2, 0);
}

function run(
  processor: AecProcessor,
  microphone: Float32Array,
  farEnd?: Float32Array,
): Float32Array {
  const result = new Float32Array(microphone.length);
  for (let at = 0; at < microphone.length; at += BLOCK) {
    const cut = (sound: Float32Array) => [sound.subarray(at, at + BLOCK)];
    processor.process([cut(microphone), farEnd ? cut(farEnd) : []], [cut(result)]);
  }
  return result;
}

/** The same rule in its plainest form. */
function plainCanceller(length: number, microphone: Float32Array, farEnd: Float32Array) {
  const weights = new Float32Array(length);
  let [farEnergy, micEnergy, out] = [0.000001, 0.000001, 0];
  return microphone.map((near, at) => {
    const history = Float32Array.from({ length }, (_, age) => farEnd[at - age] ?? 0);
    const echo = weights.reduce((sum, weight, tap) => sum + weight * history[tap]!, 0);
    const norm = history.reduce((sum, sample) => sum + sample * sample, 0.000001);
    const error = near - echo;
    farEnergy = 0.995 * farEnergy + 0.005 * farEnd[at]! ** 2;
    micEnergy = 0.995 * micEnergy + 0.005 * near ** 2;
    let gain = 1;
    if (Math.sqrt(farEnergy) >= 0.0025 && micEnergy <= farEnergy * 2.2) {
      weights.forEach((weight, tap) => {
        // The weights move at once here, while the processor keeps the step pending and makes it
        // during its next estimate. Either way the next sample meets the same weights.
        weights[tap] = weight * (1 - 0.00008) + (0.14 / norm) * error * history[tap]!;
      });
      gain = Math.min(1, Math.max(0.18, Math.abs(error) / (Math.abs(echo) + 0.00001) + 0.42));
    }
    out += (error * gain - out) * 0.45;
    return out;
  });
}

describe("the echo canceller", () => {
  // A missing or zero length leaves the default of 320, 50 is raised to 96, 97.9 is cut to 97 and
  // 5000 is lowered to 1024. With 97 taps the loop for leftovers runs too: 24 rounds of four cover
  // 96 taps and one remains.
  it.each([
    [undefined, 320],
    [0, 320],
    [50, 96],
    [97.9, 97],
    [5000, 1024],
  ])("with the filter length %s works as a plain filter of %i taps", (filterLength, taps) => {
    // Echo, then somebody who speaks over it, then silence at the far end.
    const farEnd = noise(12 * BLOCK, 0.2).fill(0, 10 * BLOCK);
    const microphone = echoOf(farEnd);
    // The voice has about six times the far end's energy, which lifts the microphone over the
    // ratio of 2.2 and stops the learning.
    noise(2 * BLOCK, 0.5, 7).forEach((sample, at) => (microphone[7 * BLOCK + at]! += sample));

    const result = run(
      new AecProcessor({ processorOptions: { filterLength } }),
      microphone,
      farEnd,
    );

    const expected = plainCanceller(taps, microphone, farEnd);
    const difference = Math.max(...result.map((sample, at) => Math.abs(sample - expected[at]!)));
    expect(difference).toBeLessThan(0.00001);
  });

  // The share is the part of the echo's energy left in the last block: near 0 while the filter
  // knows the echo, near 1 when its weights are empty again. With 0 digits `toBeCloseTo` accepts a
  // distance below 0.5. The `leak` of "?" is not a number and has to be ignored.
  it.each([
    ["an update that keeps the length", { type: "aec-update", filterLength: 320, leak: "?" }, 0],
    ["an update to another length", { type: "aec-update", filterLength: 400 }, 1],
    ["a reset", { type: "aec-reset" }, 1],
  ])("after %s knows the echo or has forgotten it", (_, message, share) => {
    const farEnd = noise(200 * BLOCK, 0.2);
    const microphone = echoOf(farEnd);
    const processor = new AecProcessor({ processorOptions: { postSmoothing: 1 } });
    run(processor, microphone.slice(0, -BLOCK), farEnd.slice(0, -BLOCK));
    tell(processor, message);
    const left = run(processor, microphone.slice(-BLOCK), farEnd.slice(-BLOCK));
    expect(energy(left) / energy(microphone.slice(-BLOCK))).toBeCloseTo(share, 0);
  });

  it("only smooths the microphone without a far end or when it is off", () => {
    const microphone = noise(BLOCK, 0.2);
    let out = 0;
    const smoothed = microphone.map((sample) => (out += (sample - out) * 0.45));
    expect(run(new AecProcessor(), microphone)).toEqual(smoothed);
    const off = new AecProcessor({ processorOptions: { enabled: false } });
    expect(run(off, microphone, microphone)).toEqual(smoothed);
  });

  it("is silent without a microphone, and tells its levels every 100 blocks with one", () => {
    const processor = new AecProcessor();
    const output = new Float32Array(BLOCK).fill(1);
    processor.process([[], []], [[output]]);
    expect(output).toEqual(new Float32Array(BLOCK));
    // The call without a microphone returned before its block was counted, so these 99 blocks are
    // still one short of the first stats.
    run(processor, new Float32Array(99 * BLOCK));
    expect(messagesOf(processor).map(({ type }) => type)).toEqual(["aec-ready"]);
    run(processor, new Float32Array(BLOCK));
    expect(messagesOf(processor).map(({ type }) => type)).toEqual(["aec-ready", "aec-stats"]);
  });

  it("runs until it is told that its graph is gone", () => {
    const processor = new AecProcessor();
    expect(processor.process([[], []], [[new Float32Array(BLOCK)]])).toBe(true);
    tell(processor, { type: "end" });
    expect(processor.process([[], []], [[new Float32Array(BLOCK)]])).toBe(false);
  });
});
