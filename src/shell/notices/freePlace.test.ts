/*
 * Checks where findFreePlace puts a toast of 320 by 100 on a screen of 1000 by 800, first without
 * and then with a present place.
 */
import { expect, test } from "vitest";
import { findFreePlace } from "./freePlace";
import type { Box } from "./freePlace";

const screen: Box = { left: 0, top: 0, right: 1000, bottom: 800 };
const toast = { width: 320, height: 100 };
const aBox = (left: number, top: number, right: number, bottom: number): Box => ({
  left,
  top,
  right,
  bottom,
});

/**
 * In the corner: the toast goes below it, at 50 + 8 = 58.
 */
const button = aBox(900, 10, 980, 50);
const members = aBox(800, 0, 1000, 800);
const composer = aBox(0, 700, 1000, 800);

// Left starts at 1000 - 320 = 680 and falls by 80, so the column from 800 on is cleared at 440,
// where the right edge is 760.
test.each<[beside: string, obstacles: Box[], left: number, top: number]>([
  ["nothing", [], 680, 0],
  ["a button in the corner", [button, composer], 680, 58],
  ["a column of people", [members, composer], 440, 0],
  ["a gap that is too small", [button, aBox(600, 150, 1000, 400), composer], 680, 408],
  ["nothing but controls", [aBox(0, 0, 1000, 650), composer], 680, 658],
])("beside %s", (_, obstacles, left, top) => {
  expect(findFreePlace(toast, screen, obstacles)).toMatchObject({ left, top });
});

// In the last row staying covers 328 * 108 = 35424 and the best place 328 * 66 = 21648. Twice that
// is more than 35424, so it stays. With the lower bar at 740 the best is 8528, and it moves.
test.each<[when: string, obstacles: Box[], left: number, top: number]>([
  ["stays while it covers nothing", [composer], 440, 300],
  ["makes way for what comes under it", [composer, aBox(500, 320, 540, 360)], 680, 0],
  ["goes where it hides far less", [aBox(0, 0, 1000, 650), aBox(0, 740, 1000, 800)], 680, 658],
  ["stays where no place is much better", [aBox(0, 0, 1000, 650), composer], 440, 300],
])("what lies somewhere %s", (_, obstacles, left, top) => {
  const now = { left: 440, top: 300 };
  expect(findFreePlace(toast, screen, obstacles, now)).toMatchObject({ left, top });
});
