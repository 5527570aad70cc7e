/** The only rate that the denoiser knows. */
const SAMPLE_RATE = 48_000;
/** Before the user has touched the page, a browser may never answer the wish to resume. */
const RESUME_MS = 1000;

/**
 * The one audio context of a voice session: for the microphone's processing, for measuring who
 * speaks, and for getting sound past the browser's block. It is made when it is first needed.
 */
export interface VoiceAudioContext {
  readonly current: AudioContext | null;
  /** Null where the platform has none. */
  ensureAudioContext(): AudioContext | null;
  /** Whether the context runs, after one attempt to resume it. */
  resumeAudioContext(context: AudioContext | null): Promise<boolean>;
  closeAudioContext(): void;
}

export function createVoiceAudioContext(): VoiceAudioContext {
  let current: AudioContext | null = null;
  return {
    get current() {
      return current;
    },
    ensureAudioContext() {
      current ??= createContext();
      return current;
    },
    resumeAudioContext,
    closeAudioContext() {
      current?.close().catch(() => {
        // Closed already.
      });
      current = null;
    },
  };
}

async function resumeAudioContext(context: AudioContext | null): Promise<boolean> {
  if (context && context.state !== "running") {
    await new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, RESUME_MS);
      const settle = (): void => {
        clearTimeout(timer);
        resolve();
      };
      // Refused or not: the state tells.
      context.resume().then(settle, settle);
    });
  }
  return context?.state === "running";
}

export function supportsAudioContext(): boolean {
  return contextClass() !== undefined;
}

export function supportsAudioWorklet(): boolean {
  return typeof AudioWorkletNode !== "undefined";
}

function createContext(): AudioContext | null {
  const Context = contextClass();
  for (const options of [{ latencyHint: "interactive", sampleRate: SAMPLE_RATE } as const, {}]) {
    try {
      return Context ? new Context(options) : null;
    } catch {
      // An older engine refuses the options, and a page may have too many contexts.
    }
  }
  return null;
}

function contextClass(): typeof AudioContext | undefined {
  const { AudioContext: Context, webkitAudioContext } = window as {
    AudioContext?: typeof AudioContext;
    /** Its older name. */
    webkitAudioContext?: typeof AudioContext;
  };
  return Context ?? webkitAudioContext;
}
