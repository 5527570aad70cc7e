/*
 * Tests the pacer on a clock that moves only by pass, so runs can be compared to the millisecond.
 * Asks and passing time alternate, and the order matters.
 */
import { expect, test } from "vitest";
import { aClock } from "./aClock.testing";
import { createPacer } from "./pacer";

test("a burst leads to a run at its beginning, one in each period and one after its end", () => {
  const { clock, pass } = aClock();
  const began = clock.now();
  const runs: number[] = [];
  const pacer = createPacer(clock, 2000, () => runs.push(clock.now() - began));
  for (let event = 0; event < 50; event += 1) {
    pacer.ask();
    pass(100);
  }
  pass(10_000);
  expect(runs).toEqual([0, 2000, 4000, 6000]);

  pacer.ask(600);
  pass(500);
  // Would be due at 16,100, later than the waiting 15,600, so it changes nothing.
  pacer.ask(600);
  pass(100);
  expect(runs.at(-1), "asked for twice, with time to gather").toBe(15_600);
  pacer.ask(600);
  pacer.end();
  pass(10_000);
  expect(runs).toHaveLength(5);
});

test("a clock that is set back holds no run up", () => {
  const { clock, pass } = aClock();
  let ahead = 3_600_000;
  let runs = 0;
  const pacer = createPacer({ ...clock, now: () => clock.now() + ahead }, 2000, () => runs++);
  pacer.ask();
  pacer.ask();
  ahead = 0;
  // The last run now lies an hour ahead; this runs at once and cancels the waiting run.
  pacer.ask();
  pass(2000);
  expect(runs).toBe(2);
});
