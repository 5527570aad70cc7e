import { isWithin } from "./clock";
import type { Clock } from "./clock";

export interface Pacer {
  /** Runs the job soon; asked for while it waits, it still runs once. */
  ask: (delayMs?: number) => void;
  end: () => void;
}

/**
 * For a job that events ask for in bursts: it runs at most once in the given time, and always once more
 * after the last event.
 */
export function createPacer({ now, after }: Clock, periodMs: number, job: () => void): Pacer {
  let lastRun = -Infinity;
  let dueAt = Infinity;
  let cancel: (() => void) | null = null;

  function run(): void {
    lastRun = now();
    dueAt = Infinity;
    job();
  }

  return {
    ask(delayMs = 0) {
      const earliest = isWithin(periodMs, lastRun, now()) ? lastRun + periodMs : now();
      const due = Math.max(now() + delayMs, earliest);
      if (due >= dueAt) return;
      cancel?.();
      if (due <= now()) {
        run();
      } else {
        dueAt = due;
        cancel = after(due - now(), run);
      }
    },
    end: () => cancel?.(),
  };
}
