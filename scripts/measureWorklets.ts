/** Runs in a page, on whose own thread the clock measures the processors and nothing else. */
import { firstMessageOf } from "../src/worklets/imitatedAudioThread.testing";
import { AecProcessor } from "../src/worklets/aecProcessor";
import { loadDenoiser } from "../src/worklets/denoiser";
import { RnnoiseProcessor } from "../src/worklets/rnnoiseProcessor";

const ROUNDS = 15;
/**
 * 400 × 480 = 192,000 samples also make exactly 1,500 blocks of 128. Keep the product divisible by
 * both sizes, or `cut` drops the tail.
 */
const FRAMES = 400;
const FRAME = 480;
const BLOCK = 128;

/** Milliseconds for 10 ms of sound. */
export async function measureWorklets(wasm: string) {
  const bytes = Uint8Array.from(atob(wasm), (letter) => letter.charCodeAt(0));
  const wasmModule = await WebAssembly.compile(bytes);
  const sound = Float32Array.from({ length: FRAMES * FRAME }, () => Math.random() * 0.1 - 0.05);
  const frames = cut(sound, FRAME);
  const blocks = cut(sound, BLOCK);
  const result = new Float32Array(FRAME);
  const output = [[new Float32Array(BLOCK)]];

  const fastest = { bareDenoiser: Infinity, denoiser: Infinity, echoCanceller: Infinity };
  const measure = (name: keyof typeof fastest, run: () => void): void => {
    const start = performance.now();
    run();
    // Divided by FRAMES for the runs over blocks too: they cover the same sound, so all three
    // figures stay comparable.
    fastest[name] = Math.min(fastest[name], (performance.now() - start) / FRAMES);
  };
  // Many short rounds, because other work on the machine disturbs most of them.
  for (let round = 0; round < ROUNDS; round++) {
    // Each round gets new instances, made outside `measure`, so that loading isn't timed and no
    // instance carries its state into the next round.
    const bareDenoiser = await loadDenoiser(wasmModule, "");
    measure("bareDenoiser", () => frames.forEach((frame) => bareDenoiser.denoise(frame, result)));

    const denoiser = new RnnoiseProcessor({ processorOptions: { wasmModule } });
    // The clock starts only after the processor's first message, which keeps the work before it
    // out of the figure.
    await firstMessageOf(denoiser);
    measure("denoiser", () => blocks.forEach((block) => denoiser.process([[block]], output)));

    const canceller = new AecProcessor();
    measure("echoCanceller", () =>
      blocks.forEach((block) => canceller.process([[block], [block]], output)),
    );
  }
  return fastest;
}

function cut(sound: Float32Array, size: number): Float32Array[] {
  // These are views of one buffer, not copies: frames and blocks share their samples, and a write
  // to one would change the input of later runs.
  return Array.from({ length: sound.length / size }, (_, index) =>
    sound.subarray(index * size, (index + 1) * size),
  );
}
