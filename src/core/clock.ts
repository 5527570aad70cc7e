/** Time as a store sees it, so that a test can pass it by hand. */
export interface Clock {
  now(): number;
  /** Gives the way to call the job off. */
  after(delayMs: number, job: () => void): () => void;
  nextFrame(job: () => void): void;
}

export const pageClock: Clock = {
  now: () => Date.now(),
  after(delayMs, job) {
    const timer = setTimeout(job, delayMs);
    return () => clearTimeout(timer);
  },
  nextFrame: (job) => void requestAnimationFrame(job),
};
