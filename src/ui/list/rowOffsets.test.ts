/*
 * Checks the sums of heights, measured or guessed at 100, as rows come, change and go.
 */
import { expect, test } from "vitest";
import { createRowOffsets } from "./rowOffsets";

test("rows keep their heights when others come in front of them", () => {
  const rows = createRowOffsets(100);
  rows.setRows(["c", "d", "e"]);
  expect(rows.total()).toBe(300);
  rows.setHeight(0, 40);
  // A height of 0 is not taken, so "d" goes on counting as 100.
  rows.setHeight(1, 0);
  rows.setHeight(2, 60);
  expect([0, 1, 2, 3].map(rows.top)).toEqual([0, 40, 140, 200]);

  rows.setRows(["a", "b", "c", "d", "e"]);
  expect([0, 1, 2, 3, 4, 5].map(rows.top)).toEqual([0, 100, 200, 240, 340, 400]);
  expect([-5, 0, 99, 100, 239, 240, 9999].map(rows.indexAt)).toEqual([0, 0, 0, 1, 2, 3, 4]);
  expect(["a", "e", "f"].map(rows.indexOf)).toEqual([0, 4, -1]);
  // Shrinking "a" from 100 to 10 makes the tops after it stale; they are added up anew, and the
  // end falls from 400 to 310.
  rows.setHeight(0, 10);
  expect(rows.top(5)).toBe(310);

  rows.forget();
  rows.setRows(["e"]);
  expect(rows.total()).toBe(100);
  rows.setRows([]);
  expect([rows.total(), rows.indexAt(50)]).toEqual([0, 0]);
});
