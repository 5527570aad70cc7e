/** What only the audio thread has; the types of the page don't know it. */
interface AudioThread {
  readonly sampleRate: number;
  readonly AudioWorkletProcessor: new () => { readonly port: MessagePort };
  registerProcessor(name: string, processor: new (options: ProcessorOptions) => object): void;
}

/** Anything may come here: each processor reads its own settings with care. */
export interface ProcessorOptions {
  processorOptions?: Record<string, unknown>;
}

/** Inputs or outputs, their channels, the samples of one block. */
export type Blocks = readonly (readonly Float32Array[])[];

export const audioThread = globalThis as unknown as AudioThread;

/**
 * Ends a processor whose graph is gone. Without it a processor runs on until its audio context
 * closes, and a voice session changes its graph many times on one context. A page has room for
 * little more than a hundred denoisers: after that many it would have none.
 */
export const END_MESSAGE = { type: "end" } as const;

export function typeOfMessage(data: unknown): unknown {
  return typeof data === "object" && data !== null && "type" in data ? data.type : undefined;
}
