/*
 * Holds time still until a test moves it: `after` and `nextFrame` only queue jobs, which `pass`
 * and `drawFrames` then run synchronously.
 */
import type { Clock } from "./clock";

/** For tests: time that passes when it is told to. */
export function aClock() {
  let now = Date.parse("2026-05-01T12:00:00Z");
  const timers = new Set<{ at: number; job: () => void }>();
  let frames: (() => void)[] = [];
  const clock: Clock = {
    now: () => now,
    after(delayMs, job) {
      const timer = { at: now + delayMs, job };
      timers.add(timer);
      return () => timers.delete(timer);
    },
    nextFrame: (job) => void frames.push(job),
  };
  return {
    clock,
    pass: (milliseconds: number) => {
      const end = now + milliseconds;
      for (;;) {
        const [next] = [...timers].sort((left, right) => left.at - right.at);
        if (!next || next.at > end) break;
        timers.delete(next);
        // Time stands at the timer's own moment while its job runs, so in `pass(150)` a job at 100
        // can set another for 50 later and have it run too.
        now = next.at;
        next.job();
      }
      now = end;
    },
    drawFrames: (count = 2) => {
      for (let frame = 0; frame < count; frame += 1) {
        const jobs = frames;
        frames = [];
        for (const job of jobs) job();
      }
    },
  };
}
