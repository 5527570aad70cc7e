import { FRAME_SIZE } from "./frame";

type Exported = WebAssembly.ExportValue | undefined;
type Call = (...values: number[]) => unknown;

/**
 * One running denoiser: a frame of noisy sound in, a clean one out. The messages of its errors are
 * the reasons that the page is told.
 */
export class Denoiser {
  private heapOffset: number;
  private readonly state: number;
  private readonly inPtr: number;
  private readonly outPtr: number;
  private readonly input: Float32Array;
  private readonly output: Float32Array;
  private readonly processFrame: Call;

  constructor(private readonly exports: WebAssembly.Exports) {
    const { memory } = exports;
    const create = this.functionNamed("rnnoise_create");
    const processFrame = this.functionNamed("rnnoise_process_frame");
    if (!(memory instanceof WebAssembly.Memory) || !create || !processFrame) {
      throw new Error("missing-exports");
    }
    this.processFrame = processFrame;
    this.heapOffset = addressIn(exports.__heap_base);
    this.state = Number(create());
    const bytes = FRAME_SIZE * Float32Array.BYTES_PER_ELEMENT;
    this.inPtr = this.alloc(bytes);
    this.outPtr = this.alloc(bytes);
    if (!this.state || !this.inPtr || !this.outPtr) {
      throw new Error("alloc-failed");
    }
    // The module's memory never grows, so the views stay good.
    this.input = new Float32Array(memory.buffer, this.inPtr, FRAME_SIZE);
    this.output = new Float32Array(memory.buffer, this.outPtr, FRAME_SIZE);
  }

  /** Tells how likely the frame holds a voice. */
  denoise(frame: Float32Array, result: Float32Array): unknown {
    this.input.set(frame);
    const probability = this.processFrame(this.state, this.outPtr, this.inPtr);
    result.set(this.output);
    return probability;
  }

  private alloc(bytes: number): number {
    const malloc = this.functionNamed("malloc");
    if (malloc) {
      return Number(malloc(bytes));
    }
    const address = this.heapOffset;
    this.heapOffset = Math.ceil((address + bytes) / 8) * 8;
    return address;
  }

  /** Some compilers put an underscore before every name. */
  private functionNamed(name: string): Call | null {
    const exported = this.exports[name] ?? this.exports[`_${name}`];
    return typeof exported === "function" ? (exported as Call) : null;
  }
}

/** Loads what the page has compiled, or fetches it where the audio thread can. */
export async function loadDenoiser(
  wasmModule: WebAssembly.Module | null,
  wasmUrl: string,
): Promise<Denoiser> {
  const instance = wasmModule
    ? await WebAssembly.instantiate(wasmModule, {})
    : (await WebAssembly.instantiate(await fetchBytes(wasmUrl), {})).instance;
  return new Denoiser(instance.exports);
}

async function fetchBytes(wasmUrl: string): Promise<ArrayBuffer> {
  const response = await fetch(wasmUrl);
  if (!response.ok) {
    throw new Error(`fetch-failed:${response.status}`);
  }
  return response.arrayBuffer();
}

function addressIn(exported: Exported): number {
  const value: unknown = exported instanceof WebAssembly.Global ? exported.value : exported;
  return typeof value === "number" && Number.isFinite(value) ? value : 0;
}
