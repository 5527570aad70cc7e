/** Chosen by the denoiser, which knows no other rate. */
const SAMPLE_RATE = 48_000;

interface OlderWindow {
  AudioContext?: typeof AudioContext;
  webkitAudioContext?: typeof AudioContext;
}

/**
 * The one audio context of a voice session: for the microphone's processing, for measuring who
 * speaks, and for getting sound past the browser's block. It is made when it is first needed.
 */
export interface VoiceAudioContext {
  readonly current: AudioContext | null;
  /** Null where the platform has none. */
  ensure(): AudioContext | null;
  /** The context once it runs; null when it can't. */
  run(): Promise<AudioContext | null>;
  /** With the session. */
  close(): void;
}

export function createVoiceAudioContext(): VoiceAudioContext {
  let current: AudioContext | null = null;
  return {
    get current() {
      return current;
    },
    ensure() {
      current ??= createContext();
      return current;
    },
    async run() {
      const context = this.ensure();
      return context && (await resumeAudioContext(context)) ? context : null;
    },
    close() {
      current?.close().catch(() => {
        // Closed already.
      });
      current = null;
    },
  };
}

/** Browsers hold a context back until the user has touched the page. */
export async function resumeAudioContext(context: AudioContext): Promise<boolean> {
  if (context.state !== "running") {
    try {
      await context.resume();
    } catch {
      // Refused: the state tells.
    }
  }
  return context.state === "running";
}

export function supportsAudioContext(): boolean {
  return contextClass() !== undefined;
}

export function supportsAudioWorklet(): boolean {
  return typeof AudioWorkletNode !== "undefined";
}

function createContext(): AudioContext | null {
  const Context = contextClass();
  if (!Context) {
    return null;
  }
  try {
    return new Context({ latencyHint: "interactive", sampleRate: SAMPLE_RATE });
  } catch {
    // An older engine refuses the options.
    return new Context();
  }
}

function contextClass(): typeof AudioContext | undefined {
  const { AudioContext: Context, webkitAudioContext } = window as OlderWindow;
  return Context ?? webkitAudioContext;
}
