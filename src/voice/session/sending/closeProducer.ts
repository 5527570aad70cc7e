interface ClosableProducer {
  readonly track?: MediaStreamTrack | null;
  close(): void;
}

/** Ends the producer with its track. */
export function closeVoiceProducerSafely(producer: ClosableProducer): void {
  for (const end of [() => producer.close(), () => producer.track?.stop()]) {
    try {
      end();
    } catch {
      // It is gone already: all that was wanted.
    }
  }
}
