import { expect, test } from "vitest";
import { clampTextLength } from "./textLimits";

test.each([
  ["x".repeat(40), 32, "x".repeat(32)],
  ["short", 32, "short"],
  ["whole", 0, "whole"],
  ["whole", -1, "whole"],
  ["whole", Number.NaN, "whole"],
  [null, 32, ""],
])("%s cut to %s", (text, limit, result) => {
  expect(clampTextLength(text, limit)).toBe(result);
});
