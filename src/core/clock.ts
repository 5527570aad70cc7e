/** The time functions that stores use. Tests hand in a clock that they move themselves. */
export interface Clock {
  readonly now: () => number;
  /** Returns a function that cancels the job. So does `every`. */
  readonly after: (delayMs: number, job: () => void) => () => void;
  readonly every: (periodMs: number, job: () => void) => () => void;
  readonly nextFrame: (job: () => void) => void;
}

export const pageClock: Clock = {
  now: () => Date.now(),
  after(delayMs, job) {
    const timer = setTimeout(job, delayMs);
    return () => clearTimeout(timer);
  },
  every(periodMs, job) {
    const timer = setInterval(job, periodMs);
    return () => clearInterval(timer);
  },
  nextFrame: (job) => void requestAnimationFrame(job),
};

/** Less than so long ago. A time in the future was long ago: the computer's clock has been set back since. */
export function isWithin(periodMs: number, time: number, now: number): boolean {
  return time <= now && now - time < periodMs;
}
