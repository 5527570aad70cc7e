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

/** The answer if it comes within this time, else what is given instead. */
export function inTime<T>(answer: Promise<T>, limitMs: number, otherwise: T): Promise<T> {
  const late = new Promise<T>((resolve) => {
    pageClock.after(limitMs, () => resolve(otherwise));
  });
  return Promise.race([answer, late]);
}

/** How late a machine that wakes up may notice what is over. */
const LOOK_MS = 1000;

/**
 * Like `after`, for what is over by then also where the machine has slept: its timers stand still meanwhile, and
 * would go on hours later as if nothing had been.
 */
export function afterRealTime(
  { now, after, every }: Clock,
  delayMs: number,
  job: () => void,
): () => void {
  const begunAt = now();
  const ends = [
    after(delayMs, run),
    every(LOOK_MS, () => {
      if (now() - begunAt >= delayMs) run();
    }),
  ];
  const cancel = (): void => ends.forEach((end) => end());
  function run(): void {
    cancel();
    job();
  }
  return cancel;
}
