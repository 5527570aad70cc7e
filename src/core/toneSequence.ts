import { onCountedPress } from "./countedPress";

export interface ToneStep {
  frequency?: number;
  /** In seconds, as `gap`. */
  duration?: number;
  /** 0 to 1. */
  volume?: number;
  type?: OscillatorType;
  /** The pause after the step. */
  gap?: number;
}

/** How long a tone takes to swell, and how far ahead of the sound clock the first one is planned. */
const LEAD_SECONDS = 0.02;
/** What could not be heard within this time tells of something that is past. */
const STALE_AFTER_MS = 1000;

let audioContext: AudioContext | undefined;
let endWaiting: (() => void) | undefined;

/**
 * Plays generated tones one after another, until they end or the result is called. Does nothing where the
 * platform has no sound.
 */
export function playSequence(steps: readonly ToneStep[]): () => void {
  const context = getAudioContext();
  if (!context) {
    return () => {};
  }
  const askedAt = performance.now();
  let isWanted = true;
  let tones: OscillatorNode[] = [];

  const begin = (): void => {
    if (!isWanted || performance.now() - askedAt > STALE_AFTER_MS) return;
    let start = context.currentTime + LEAD_SECONDS;
    tones = steps.map((step) => {
      const duration = step.duration ?? 0.12;
      const tone = playTone(context, step, start, start + duration);
      start += duration + (step.gap ?? 0.04);
      return tone;
    });
  };

  // The clock of a locked context stands: all that is planned there would sound at once with the first gesture.
  if (context.state === "running") {
    begin();
  } else {
    resumeWithPress(context);
    context.resume().then(begin, refused);
  }
  return () => {
    isWanted = false;
    for (const tone of tones) tone.disconnect();
  };
}

function playTone(
  context: AudioContext,
  step: ToneStep,
  start: number,
  end: number,
): OscillatorNode {
  const volume = Math.min(1, Math.max(0, step.volume ?? 0.08));
  const gain = context.createGain();
  gain.gain.setValueAtTime(0, start);
  gain.gain.linearRampToValueAtTime(volume, start + LEAD_SECONDS);
  gain.gain.linearRampToValueAtTime(0, end);
  gain.connect(context.destination);

  const oscillator = context.createOscillator();
  oscillator.type = step.type ?? "sine";
  oscillator.frequency.setValueAtTime(step.frequency ?? 440, start);
  oscillator.connect(gain);
  oscillator.start(start);
  oscillator.stop(end + LEAD_SECONDS);
  return oscillator;
}

/** Browsers keep sound locked until the user does something: the next press opens it. */
function resumeWithPress(context: AudioContext): void {
  endWaiting ??= onCountedPress(() => {
    context.resume().then(() => {
      endWaiting?.();
      endWaiting = undefined;
    }, refused);
  });
}

function getAudioContext(): AudioContext | undefined {
  if (!audioContext && typeof window !== "undefined") {
    const { AudioContext, webkitAudioContext } = window as Window & {
      AudioContext?: typeof globalThis.AudioContext;
      webkitAudioContext?: typeof globalThis.AudioContext;
    };
    const Constructor = AudioContext ?? webkitAudioContext;
    try {
      audioContext = Constructor && new Constructor();
    } catch {
      // No sound device, or too many contexts: the tones stay silent.
    }
  }
  return audioContext;
}

/** Before the first press, which asks again. */
function refused(): void {}
