/*
 * Cuts 101 emoji, 202 units long, at 199, inside the hundredth.
 */
import { expect, test } from "vitest";
import { previewOf } from "./preview";

test("a long text ends before the emoji that would be torn", () => {
  expect(previewOf("😀".repeat(101), null)).toBe(`${"😀".repeat(99)}…`);
});
