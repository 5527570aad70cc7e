/**
 * Publishing a microphone takes several steps that wait, and the session may end at any of them.
 * These sequences look after each step whether it is still wanted; what a step acquired for a
 * session that is gone is released, exactly once.
 */

interface Capture {
  track: MediaStreamTrack | null;
}

interface Steps<C extends Capture> {
  buildAudioTrack: () => Promise<C>;
  isSessionActive: () => boolean;
  /** Told of every capture before anything is checked. */
  onCaptured?: (capture: C) => void;
  /** What releases a capture that nobody will use. */
  createCleanup: (capture: C) => () => void;
}

interface ClosableProducer {
  readonly track?: MediaStreamTrack | null;
  close(): void;
}

/** The producer, or null when the session is gone or the capture has no track. */
export async function runVoiceAudioProducerStart<C extends Capture, P extends ClosableProducer>(
  steps: Steps<C> & {
    produceTrack: (track: MediaStreamTrack) => Promise<P>;
    onMissingTrack?: (capture: C) => unknown;
    onCommitted: (producer: P, capture: C) => unknown;
    onProduceError?: (error: unknown, capture: C) => unknown;
  },
): Promise<P | null> {
  const { capture, cleanup } = await runCapture(steps);
  if (!steps.isSessionActive()) {
    cleanup();
    return null;
  }
  if (!capture.track) {
    cleanup();
    await steps.onMissingTrack?.(capture);
    return null;
  }
  let producer: P;
  try {
    producer = await steps.produceTrack(capture.track);
  } catch (error) {
    cleanup();
    await steps.onProduceError?.(error, capture);
    throw error;
  }
  if (!steps.isSessionActive()) {
    closeVoiceProducerSafely(producer);
    cleanup();
    return null;
  }
  await steps.onCommitted(producer, capture);
  return producer;
}

/** Gives the running producer a new track. */
export async function runVoiceAudioProducerReplace<C extends Capture>(
  steps: Steps<C> & {
    replaceTrack: (track: MediaStreamTrack) => Promise<unknown>;
    onMissingTrack?: (capture: C) => unknown;
    onReplaceFailure?: (error: unknown, capture: C) => unknown;
    /** The producer now carries a stopped track. */
    onReplacedWhileInactive?: (capture: C) => unknown;
    onCommitted: (capture: C) => unknown;
  },
): Promise<void> {
  const { capture, cleanup } = await runCapture(steps);
  if (!steps.isSessionActive()) {
    cleanup();
    return;
  }
  if (!capture.track) {
    cleanup();
    await steps.onMissingTrack?.(capture);
    return;
  }
  try {
    await steps.replaceTrack(capture.track);
  } catch (error) {
    cleanup();
    await steps.onReplaceFailure?.(error, capture);
    return;
  }
  if (!steps.isSessionActive()) {
    cleanup();
    await steps.onReplacedWhileInactive?.(capture);
    return;
  }
  await steps.onCommitted(capture);
}

async function runCapture<C extends Capture>(steps: Steps<C>) {
  const capture = await steps.buildAudioTrack();
  const cleanup = steps.createCleanup(capture);
  steps.onCaptured?.(capture);
  return { capture, cleanup };
}

export function closeVoiceProducerSafely(producer: ClosableProducer | null | undefined): void {
  for (const end of [() => producer?.close(), () => producer?.track?.stop()]) {
    try {
      end();
    } catch {
      // It is gone already: all that was wanted.
    }
  }
}
