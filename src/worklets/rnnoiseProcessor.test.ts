/*
 * Drives the denoiser's processor with a fake WebAssembly module and checks what it plays and
 * which messages it posts. `serve` puts the module behind `fetch` and `WebAssembly.instantiate`,
 * so it has to run before `aProcessor`, which builds the processor and waits for its first
 * message. The fake inverts the sound, so the expected output can be written as a formula. Frames
 * of 480 samples arrive in blocks of 128, so three frames in four end inside a block.
 */
import { firstMessageOf, messagesOf, tell } from "./imitatedAudioThread.testing";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { RnnoiseProcessor } from "./rnnoiseProcessor";

const BLOCK = 128;
const FRAME = 480;

/** A denoiser that turns the sound upside down, so that its work can be told from the input. */
function aDenoiser(probability: () => unknown = () => 1) {
  const memory = new WebAssembly.Memory({ initial: 1 });
  // Starts above zero, because `Denoiser` takes an address of zero for a failed allocation. The
  // two buffers of 1920 bytes land at 1024 and 2944.
  let free = 1024;
  return {
    memory,
    rnnoise_create: () => 1,
    malloc: (bytes: number) => (free += bytes) - bytes,
    rnnoise_process_frame: (_state: number, output: number, input: number) => {
      const frame = new Float32Array(memory.buffer, input, FRAME);
      new Float32Array(memory.buffer, output, FRAME).set(frame.map((sample) => -sample));
      // Called last: when it throws, the inverted frame is already in the module's memory, but
      // `denoise` is left before it copies the result.
      return probability();
    },
  };
}

/** The fetched module turns out to export this. */
function serve(exports: object, status = 200): void {
  // The eight bytes are never compiled, since `instantiate` is replaced as well. What counts is
  // the status, which is checked before the bytes are read.
  vi.stubGlobal("fetch", async () => new Response(new Uint8Array(8), { status }));
  vi.spyOn(WebAssembly, "instantiate").mockResolvedValue({
    instance: { exports },
  } as never);
}

async function aProcessor(options: Record<string, unknown> = {}): Promise<RnnoiseProcessor> {
  const processor = new RnnoiseProcessor({
    processorOptions: { wasmUrl: "/rnnoise.wasm", vadEnabled: false, ...options },
  });
  await firstMessageOf(processor);
  return processor;
}

function run(processor: RnnoiseProcessor, sound: Float32Array): Float32Array {
  const result = new Float32Array(sound.length);
  for (let at = 0; at < sound.length; at += BLOCK) {
    processor.process([[sound.subarray(at, at + BLOCK)]], [[result.subarray(at, at + BLOCK)]]);
  }
  return result;
}

function tone(frames: number, level = 0.1): Float32Array {
  return Float32Array.from({ length: frames * FRAME }, (_, at) => level * Math.sin(at / 20));
}

/** The last smoother of the output. */
function smoothed(sound: Float32Array, share: number): Float32Array {
  let out = 0;
  return sound.map((sample) => (out += (sample - out) * share));
}

function typesOf(processor: RnnoiseProcessor): string[] {
  return messagesOf(processor).map(({ type }) => type);
}

describe("the denoiser's host", () => {
  beforeEach(() => serve(aDenoiser()));

  it("plays every frame cleaned, one frame later, with the wanted share of the input", async () => {
    const processor = await aProcessor({ rnnoiseMix: 0.75, outputSmoothing: 0.5 });
    const sound = tone(8);
    // Nothing is cleaned until the first frame is full, so its 480 samples are expected unchanged.
    // From then on the inverted sound of one frame ago counts 0.75 and the current input 0.25.
    const played = sound.map((sample, at) =>
      at < FRAME ? sample : -0.75 * sound[at - FRAME]! + 0.25 * sample,
    );
    expect(distance(run(processor, sound), smoothed(played, 0.5))).toBeLessThan(0.000001);
  });

  it("plays a frame as it came when the denoiser fails on it", async () => {
    const failsOnce = vi.fn<() => number>().mockImplementationOnce(() => {
      throw new Error("trap");
    });
    serve(aDenoiser(failsOnce));
    const processor = await aProcessor({ outputSmoothing: 0.9 });
    const sound = tone(4);
    const played = sound.map((sample, at) => {
      const late = at < FRAME ? sample : sound[at - FRAME]!;
      // Only the first frame fails. It is played during the second, so the sign turns from the
      // third frame on.
      return at < 2 * FRAME ? late : -late;
    });
    expect(distance(run(processor, sound), smoothed(played, 0.9))).toBeLessThan(0.000001);
  });

  it("turns the sound down when the voice stops, but holds on for a moment", async () => {
    const levels = async (vadHold: number) => {
      let frame = 0;
      serve(aDenoiser(() => (frame++ < 40 ? 1 : 0)));
      const processor = await aProcessor({ vadEnabled: true, vadReleaseMs: 30, vadHold });
      const result = run(processor, tone(100));
      // Frame 30 falls into the voice, 55 about fifteen frames after its end and 90 about fifty.
      // Each frame holds more than three periods of the tone, so its peak divided by 0.1 is the
      // gain.
      return [30, 55, 90].map((at) => peak(result.subarray(at * FRAME, (at + 1) * FRAME)) / 0.1);
    };
    const [speaking, held, silent] = await levels(20);
    const [, notHeld] = await levels(0);
    expect(speaking).toBeGreaterThan(0.9);
    expect(held).toBeGreaterThan(2 * silent!);
    expect(notHeld).toBeLessThan(held! / 2);
    expect(silent).toBeLessThan(0.1);
  });

  it("learns the noise for a while, and guesses the surroundings from it", async () => {
    const processor = await aProcessor();
    // One frame short of the earliest switch: the first 24 frames cannot qualify, and then ten in
    // a row must favour the keyboard.
    run(processor, clatter(33));
    expect(typesOf(processor)).toEqual(["rnnoise-ready"]);
    run(processor, clatter(1));
    expect(messagesOf(processor).at(-1)).toMatchObject({
      type: "rnnoise-profile",
      profile: "keyboard",
    });
    run(processor, clatter(240 - 34 - 1));
    expect(typesOf(processor)).toHaveLength(2);
    run(processor, clatter(1));
    expect(typesOf(processor).at(-1)).toBe("rnnoise-calibrated");

    // After the reset both the guess and the calibration start over, so their messages come once
    // more behind the three already posted.
    tell(processor, { type: "rnnoise-reset" });
    run(processor, clatter(240));
    expect(typesOf(processor).slice(3)).toEqual(["rnnoise-profile", "rnnoise-calibrated"]);
  });

  it("guesses nothing where the surroundings are given", async () => {
    const processor = await aProcessor({ profileMode: "manual", manualProfile: "street" });
    run(processor, clatter(60));
    expect(typesOf(processor)).toEqual(["rnnoise-ready"]);
  });

  // Each row spoils one thing and names the reason the page is told. In the last there is neither
  // `malloc` nor `__heap_base`, so the first buffer gets the address 0, which counts as a failure.
  // `vadEnabled` is on to show that the sound is not turned down when there is no denoiser to hear
  // a voice.
  it.each([
    ["has no address", { wasmUrl: "" }, aDenoiser(), 200, "missing-wasm-url"],
    ["cannot be fetched", {}, aDenoiser(), 404, "fetch-failed:404"],
    ["lacks a function", {}, { ...aDenoiser(), rnnoise_create: null }, 200, "missing-exports"],
    ["has no memory to give", {}, { ...aDenoiser(), malloc: () => 0 }, 200, "alloc-failed"],
    ["places buffers at zero", {}, { ...aDenoiser(), malloc: null }, 200, "alloc-failed"],
  ])(
    "passes the sound and says why when the module %s",
    async (_, options, exports, status, reason) => {
      serve(exports, status);
      const processor = await aProcessor({ ...options, outputSmoothing: 0.9, vadEnabled: true });
      expect(messagesOf(processor)).toEqual([{ type: "rnnoise-error", reason }]);
      const sound = tone(4);
      const late = sound.map((sample, at) => (at < FRAME ? sample : sound[at - FRAME]!));
      expect(distance(run(processor, sound), smoothed(late, 0.9))).toBeLessThan(0.000001);
    },
  );

  it("refuses any rate but the denoiser's own", async () => {
    vi.stubGlobal("sampleRate", 44_100);
    expect(messagesOf(await aProcessor())).toEqual([
      { type: "rnnoise-error", reason: "unsupported-sample-rate", sampleRate: 44_100 },
    ]);
  });

  it("finds what it needs in a module with underscores and without an allocator", async () => {
    const { memory, rnnoise_create, rnnoise_process_frame } = aDenoiser();
    // Without `malloc` the buffers are laid out from `__heap_base`: the input at 2048, the output
    // 1920 bytes further at 3968, already a multiple of eight.
    serve({
      memory,
      _rnnoise_create: rnnoise_create,
      _rnnoise_process_frame: rnnoise_process_frame,
      __heap_base: new WebAssembly.Global({ value: "i32" }, 2048),
    });
    expect(typesOf(await aProcessor())).toEqual(["rnnoise-ready"]);
  });

  it("runs until it is told that its graph is gone", async () => {
    const processor = await aProcessor();
    expect(processor.process([[]], [[]])).toBe(true);
    tell(processor, { type: "end" });
    expect(processor.process([[]], [[]])).toBe(false);
  });
});

/** Bright noise, such as keys make, the same in every run. */
function clatter(frames: number): Float32Array {
  let state = 1;
  return Float32Array.from({ length: frames * FRAME }, () => {
    state = (state * 48_271) % 2_147_483_647;
    return (state / 2_147_483_647 - 0.5) * 0.02;
  });
}

function peak(sound: Float32Array): number {
  return Math.max(...sound.map(Math.abs));
}

function distance(one: Float32Array, other: Float32Array): number {
  // A NaN in either sound makes the maximum NaN, which fails `toBeLessThan` as well.
  return Math.max(...one.map((sample, at) => Math.abs(sample - other[at]!)));
}
