/*
 * Checks which mention is being typed for a text and a caret.
 */
import { expect, it } from "vitest";
import { getActiveMentionState } from "./mentions";

// The query stops at the caret, not at the word's end. NaN fails both range comparisons and gives
// null.
it.each([
  ["hi @al", 6, { start: 3, end: 6, query: "al" }],
  ["hi @al", 5, { start: 3, end: 5, query: "a" }],
  ["(@al", 4, { start: 1, end: 4, query: "al" }],
  ["@", 1, { start: 0, end: 1, query: "" }],
  ["hi@al", 5, null],
  ["@al be", 6, null],
  ["@al", 0, null],
  ["@al", 4, null],
  ["@al", NaN, null],
])("in %j with the caret at %d, the mention being typed is %j", (text, caret, state) => {
  expect(getActiveMentionState(text, caret)).toEqual(state);
});
