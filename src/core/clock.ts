/** Time as a store sees it, so that a test can pass it by hand. */
export interface Clock {
  readonly now: () => number;
  /** Gives the way to call the job off, as `every` does. */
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
