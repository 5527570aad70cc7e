/*
 * Checks the shared timers on a fake clock, where time passes only through `advanceTimersByTime`
 * and `getTimerCount` tells whether a timer is left. The registry outlives a test, so the tests
 * use separate keys and leave their subscriptions; an entry left behind would keep a timer that no
 * longer runs.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { subscribeSharedInterval } from "./sharedIntervals";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("subscribers of a key share a timer that ends with the last of them", () => {
  const first = vi.fn<() => void>(() => {
    throw new Error("a broken subscriber");
  });
  const second = vi.fn<() => void>();
  const leaveFirst = subscribeSharedInterval("toasts", first, 800);
  const leaveSecond = subscribeSharedInterval(" toasts ", second, 800);
  // The key is trimmed and callbacks form a set, so this adds nothing, and `leaveSecond` alone
  // removes `second`.
  subscribeSharedInterval("toasts", second, 800);
  expect(vi.getTimerCount()).toBe(1);

  vi.advanceTimersByTime(800);
  leaveFirst();
  leaveFirst();
  vi.advanceTimersByTime(800);
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 2]);

  leaveSecond();
  expect(vi.getTimerCount()).toBe(0);
});

test("another delay replaces the timer and drops its subscribers", () => {
  const old = vi.fn<() => void>();
  const fresh = vi.fn<() => void>();
  const leaveOld = subscribeSharedInterval("quality", old, 100);
  const leaveFresh = subscribeSharedInterval("quality", fresh, 500);
  // Finds the new entry under the key, which doesn't hold `old`, and so leaves the timer of
  // `fresh` running.
  leaveOld();
  vi.advanceTimersByTime(500);
  expect([old.mock.calls.length, fresh.mock.calls.length]).toEqual([0, 1]);
  leaveFresh();
});

test("whoever comes or goes during a tick is called from the next one on, or no more", () => {
  const calls: string[] = [];
  const late = () => calls.push("late");
  let leaveLate = () => {};
  const leave = subscribeSharedInterval(
    "tick",
    () => {
      calls.push("first");
      leaveLate();
      leaveLate = subscribeSharedInterval("tick", late, 100);
    },
    100,
  );
  vi.advanceTimersByTime(100);
  // The tick walks a copy of the subscribers, so `late` has to wait for the next one.
  expect(calls).toEqual(["first"]);
  leave();
  vi.advanceTimersByTime(100);
  expect(calls).toEqual(["first", "late"]);
  leaveLate();
});

test("the extra first call comes only while the subscription stands", async () => {
  const stays = vi.fn<() => void>();
  const goes = vi.fn<() => void>();
  const leave = subscribeSharedInterval("presence", stays, 100, { immediate: true });
  subscribeSharedInterval("other", goes, 100, { immediate: true })();
  expect(stays).not.toHaveBeenCalled();
  // The extra call sits in a microtask that looks for the callback again; `goes` has left by then.
  await Promise.resolve();
  expect([stays.mock.calls.length, goes.mock.calls.length]).toEqual([1, 0]);
  leave();
});

// NaN needs its own check, since it is not `<= 0` either.
test.each([
  { key: " ", delay: 100 },
  { key: "k", delay: 0 },
  { key: "k", delay: -1 },
  { key: "k", delay: Number.NaN },
])("nothing runs under the key '$key' every $delay ms", ({ key, delay }) => {
  subscribeSharedInterval(key, () => {}, delay, { immediate: true })();
  expect(vi.getTimerCount()).toBe(0);
});
