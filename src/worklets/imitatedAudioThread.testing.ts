/**
 * Lets tests and measurements run a processor by hand. Import it before the processor, which looks
 * for the audio thread as soon as it is loaded.
 */
export interface Message {
  type: string;
  [detail: string]: unknown;
}

class ImitatedPort {
  readonly posted: Message[] = [];
  onmessage: ((event: { data: unknown }) => void) | null = null;

  postMessage(message: Message): void {
    this.posted.push(message);
  }

  close(): void {}
}

Object.assign(globalThis, {
  sampleRate: 48_000,
  AudioWorkletProcessor: class {
    readonly port = new ImitatedPort();
  },
  registerProcessor: () => {},
});

/** What a processor has told its page so far. */
export function messagesOf(processor: { port: object }): Message[] {
  return (processor.port as ImitatedPort).posted;
}

export function tell(processor: { port: object }, message: Message): void {
  (processor.port as ImitatedPort).onmessage?.({ data: message });
}

/** The denoiser starts a moment after its processor. */
export async function firstMessageOf(processor: { port: object }): Promise<Message> {
  while (!messagesOf(processor).length) {
    await new Promise((resolve) => setTimeout(resolve));
  }
  return messagesOf(processor)[0]!;
}
