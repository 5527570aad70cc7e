import { expect, test } from "vitest";
import { clampTextLength } from "./textLimits";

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
])("%s cut to %s", (text, limit, result) => {
  expect(clampTextLength(text, limit)).toBe(result);
});
