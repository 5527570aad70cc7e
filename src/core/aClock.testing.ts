import { setImmediate } from "node:timers/promises";
import type { Clock } from "./clock";

/** Lets all promises settle that wait for no timer. */
export async function settled(turns = 5): Promise<void> {
  for (let turn = 0; turn < turns; turn += 1) await setImmediate();
}

/** For tests: a clock that moves only when the test calls `pass`. */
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
    every(periodMs, job) {
      const timer = { at: now + periodMs, job: again };
      timers.add(timer);
      function again(): void {
        timers.add(Object.assign(timer, { at: now + periodMs }));
        job();
      }
      return () => timers.delete(timer);
    },
    nextFrame: (job) => void frames.push(job),
  };

  /** Runs the next job that is due by then; false when there is none. */
  function runNext(end: number): boolean {
    const [next] = [...timers].sort((left, right) => left.at - right.at);
    if (!next || next.at > end) return false;
    timers.delete(next);
    now = next.at;
    next.job();
    return true;
  }

  return {
    clock,
    pass: (milliseconds: number) => {
      const end = now + milliseconds;
      while (runNext(end));
      now = end;
    },
    /** As `pass`, but lets the promises of each job settle before the next job runs. */
    passSettling: async (milliseconds: number) => {
      const end = now + milliseconds;
      do await settled();
      while (runNext(end));
      now = end;
    },
    /** As on a machine that sleeps: time goes on, and all timers stand still. */
    sleep: (milliseconds: number) => {
      now += milliseconds;
      for (const timer of timers) timer.at += milliseconds;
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
