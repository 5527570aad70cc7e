/*
 * Checks that cuts and initials keep whole what a reader sees as one sign, unless marks are piled
 * too high.
 */
import { expect, test } from "vitest";
import { clampTextLength, initialsOf } from "./textLimits";

test.each([
  ["x".repeat(40), 32, "x".repeat(32)],
  ["short", 32, "short"],
  ["whole", 0, "whole"],
  ["whole", -1, "whole"],
  ["whole", Number.NaN, "whole"],
  [null, 32, ""],
  ["ab😀", 3, "ab"],
  ["ab😀", 4, "ab😀"],
  ["ab👨‍👩‍👧c", 8, "ab"],
  ["ab👨‍👩‍👧c", 10, "ab👨‍👩‍👧"],
  [`a${"\u0301".repeat(100_000)}`, 60, `a${"\u0301".repeat(59)}`],
  [`a${"\u{E0100}".repeat(100)}`, 60, `a${"\u{E0100}".repeat(29)}`],
])("%s cut to %s", (text, limit, result) => {
  expect(clampTextLength(text, limit)).toBe(result);
});

test.each([
  [" анна", 1, "А"],
  ["👨‍👩‍👧 семья", 1, "👨‍👩‍👧"],
  ["🇷🇺🇫🇮", 2, "🇷🇺🇫🇮"],
  ["e\u0301cole", 2, "E\u0301C"],
  ["\u202e анна", 1, "А"],
  [null, 1, ""],
])("%s begins with whole letters", (name, count, initials) => {
  expect(initialsOf(name, count)).toBe(initials);
});
