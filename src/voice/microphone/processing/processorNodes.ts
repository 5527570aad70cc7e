import { END_MESSAGE, typeOfMessage } from "../../../worklets/audioThread";
import { RNNOISE_WASM_URL } from "./processorAddresses";
import { ensureAecWorklet, ensureRnnoiseWorklet } from "./processorModules";
import { loadRnnoiseModule } from "./rnnoiseModule";

/** Nobody waits longer for a processor than this: the microphone works without it too. */
const READY_TIMEOUT_MS = 1500;

type Settings = Record<string, unknown>;

/** Loads what the denoiser of this context will need; hardly a browser needs the echo canceller. */
export function preloadProcessors(ctx: BaseAudioContext): void {
  void ensureRnnoiseWorklet(ctx);
  void loadRnnoiseModule(ctx, RNNOISE_WASM_URL);
}

/** An echo canceller that runs: the microphone goes into its first input, the far end into the second. */
export async function createAecNode(
  ctx: BaseAudioContext,
  settings: Settings,
): Promise<AudioWorkletNode | null> {
  if (!(await ensureAecWorklet(ctx))) {
    return null;
  }
  return createReadyNode(ctx, "aec", {
    numberOfInputs: 2,
    numberOfOutputs: 1,
    outputChannelCount: [1],
    channelCount: 2,
    channelCountMode: "explicit",
    channelInterpretation: "speakers",
    processorOptions: settings,
  });
}

/** A denoiser that runs. */
export async function createRnnoiseNode(
  ctx: BaseAudioContext,
  { wasmUrl = RNNOISE_WASM_URL, ...settings }: Settings & { wasmUrl?: string },
): Promise<AudioWorkletNode | null> {
  const loading = loadRnnoiseModule(ctx, wasmUrl);
  if (!(await ensureRnnoiseWorklet(ctx))) {
    return null;
  }
  // A slow load goes on and serves the next graph. Without the module the processor refuses.
  const wasmModule = await Promise.race([loading, after(READY_TIMEOUT_MS)]);
  return createReadyNode(ctx, "rnnoise", {
    numberOfInputs: 1,
    numberOfOutputs: 1,
    processorOptions: { ...settings, wasmUrl, wasmModule },
  });
}

/** Takes a node out of its graph; a processor's memory goes with it. */
export function releaseNode(node: AudioNode): void {
  node.disconnect();
  if ("port" in node) {
    (node as AudioWorkletNode).port.postMessage(END_MESSAGE);
  }
}

async function createReadyNode(
  ctx: BaseAudioContext,
  name: "aec" | "rnnoise",
  options: AudioWorkletNodeOptions,
): Promise<AudioWorkletNode | null> {
  try {
    const node = new AudioWorkletNode(ctx, `${name}-processor`, options);
    if (await isReady(node, name)) {
      return node;
    }
    releaseNode(node);
  } catch {
    // The platform refused it: the graph does without.
  }
  return null;
}

/** What the processor says before this listens is kept until the port starts. */
function isReady({ port }: AudioWorkletNode, name: string): Promise<boolean> {
  return new Promise((resolve) => {
    const settle = (ready: boolean): void => {
      clearTimeout(timeout);
      port.removeEventListener("message", listen);
      resolve(ready);
    };
    const listen = ({ data }: MessageEvent<unknown>): void => {
      const type = typeOfMessage(data);
      if (type === `${name}-ready` || type === `${name}-error`) {
        settle(type === `${name}-ready`);
      }
    };
    const timeout = setTimeout(() => settle(false), READY_TIMEOUT_MS);
    port.addEventListener("message", listen);
    port.start();
  });
}

function after(delayMs: number): Promise<null> {
  return new Promise((resolve) => setTimeout(() => resolve(null), delayMs));
}
