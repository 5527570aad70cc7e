/*
 * Drives the observer by hand, as React's profiler would, and collects the second argument of
 * every `console.info` call as one log line. Session storage is emptied before each test, so a
 * baseline found there was put there by the same test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createCommitProfiler } from "./commitProfiler";

let lines: Record<string, unknown>[];

beforeEach(() => {
  sessionStorage.clear();
  lines = [];
  vi.spyOn(console, "info").mockImplementation((_text: string, meta: Record<string, unknown>) => {
    lines.push(meta);
  });
});

function commit(observer: ReturnType<typeof createCommitProfiler>, ...durations: number[]): void {
  for (const duration of durations) {
    observer("chat-input:dm", "update", duration, duration * 2, 100, 105);
  }
}

test("one line a window, compared with the tab's first one", () => {
  const observer = createCommitProfiler("chat-input:dm", { sampleSize: 3, minDurationMs: 0.2 });
  // The sample size of 3 is raised to 6. Of these seven commits the 0 and the 0.1 are dropped,
  // which leaves five; the 4 below completes the window with an average of 9 / 6 = 1.5.
  commit(observer, 1, 1, 0, 0.1, 1, 1, 1);
  expect(lines).toEqual([]);
  commit(observer, 4);
  expect(lines).toEqual([
    {
      scope: "chat-input:dm",
      id: "chat-input:dm",
      phase: "update",
      sampleSize: 6,
      actualAvgMs: 1.5,
      actualP95Ms: 1,
      actualMaxMs: 4,
      baseAvgMs: 3,
      startTimeMs: 100,
      commitTimeMs: 105,
      baseline: { mode: "captured", avgMs: 1.5, sampleSize: 6 },
    },
  ]);

  const compared = { mode: "compared", avgMs: 1.5, sampleSize: 6, deltaMs: 1.5, deltaPct: 100 };
  commit(observer, 3, 3, 3, 3, 3, 3);
  expect(lines[1]).toMatchObject({ baseline: compared });
  // A new observer has no memory of the first one, so it can only find the 1.5 in session storage.
  const afterReload = createCommitProfiler("chat-input:dm", { sampleSize: 6 });
  commit(afterReload, 3, 3, 3, 3, 3, 3);
  expect(lines[2]).toMatchObject({ baseline: compared });
});

test("an unusable baseline is captured anew, and none is kept when it is not wanted", () => {
  // An average of 0 counts as no baseline.
  sessionStorage.setItem("commit-profiler.baseline:a", '{"avgMs":0,"sampleSize":6}');
  commit(createCommitProfiler("a", { sampleSize: 6 }), 1, 1, 1, 1, 1, 1);
  commit(createCommitProfiler("b", { sampleSize: 6, keepBaseline: false }), 1, 1, 1, 1, 1, 1);
  expect(lines[0]).toMatchObject({ baseline: { mode: "captured" } });
  expect(lines[1]).not.toHaveProperty("baseline");
  expect(Object.keys(sessionStorage)).toEqual(["commit-profiler.baseline:a"]);
});
