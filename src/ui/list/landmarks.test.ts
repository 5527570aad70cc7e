/*
 * Checks that a late height above the view moves the view's start along with the row being read.
 */
import { expect, test } from "vitest";
import { landmarksIn, placeBy } from "./landmarks";
import { createRowOffsets } from "./rowOffsets";

test("a reader is held by a row that he has seen, and not by one whose height was a guess", () => {
  const rows = createRowOffsets(100);
  rows.setRows(["unseen", "seen", "next"]);
  rows.setHeight(1, 40);
  rows.setHeight(2, 40);
  // The lower edge of "seen" lies at 140, 60 px into the view; once it is at 170, the view begins
  // at 110.
  const landmarks = landmarksIn(rows, 80, 100);
  rows.setHeight(0, 130);
  expect(placeBy(rows, landmarks)).toBe(110);
});
