/*
 * Lays out four rows, the case's own at place 2, and checks which places are kept: a bare field
 * keeps none, a marked one brings its neighbours 1 and 3.
 */
import { expect, test } from "vitest";
import { rowsInHand } from "./rowsInHand";

test.each([
  ["that each have a field", "<textarea></textarea>", []],
  ["of which one is being corrected", "<p data-in-hand><textarea></textarea></p>", [1, 2, 3]],
])("of rows %s, those stay drawn that somebody works on", (_, third, kept) => {
  const field = "<textarea></textarea>";
  document.body.innerHTML = [field, field, third, field].map((row) => `<div>${row}</div>`).join("");
  const rows = new Map([...document.body.children].map((row, id) => [id, row as HTMLElement]));
  expect(rowsInHand(document.body, rows, Number)).toEqual(kept);
});
