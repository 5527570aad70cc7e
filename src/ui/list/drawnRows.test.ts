/*
 * Checks which rows a changed list goes on drawing, and how the median shift of neighbours singles
 * out a row that strayed.
 */
import { expect, test } from "vitest";
import { placesTogether, rowsToDraw } from "./drawnRows";

const people = Array.from({ length: 200 }, (_, index) => index);
const drawn = { listKey: 1, ids: people, first: 10, last: 19, kept: [] };

// Row 10, sent to place 199, lies 200 off the usual shift of -1, beyond the 50 allowed, so only 11
// to 19 count.
test.each([
  ["a new list from its top", { listKey: 2, ids: people }, [0, 29]],
  ["a new list from its end", { listKey: 2, ids: people, opensAtEnd: true }, [170, 199]],
  ["the same rows below new ones", { ids: [-2, -1, ...people] }, [12, 21]],
  ["the rows around one that has gone far", { ids: [...people.toSpliced(10, 1), 10] }, [10, 18]],
  ["the top of a list that has lost them all", { ids: people.slice(50) }, [0, 29]],
])("draws %s", (_, list, rows) => {
  const { first, last } = rowsToDraw(drawn, {
    listKey: 1,
    opensAtEnd: false,
    screenful: 30,
    ...list,
  });
  expect([first, last]).toEqual(rows);
});

test("a row that leaves its neighbours is no landmark", () => {
  const after = ["e", "a", "b", "d", "x", "y", "c"];
  // The shifts are 1, 1, 4 and 0, with 1 as median: c is off by 3, d by just 1.
  expect(placesTogether(["a", "b", "c", "d", "f"], (id) => after.indexOf(String(id)), 1)).toEqual([
    1, 2, -1, 3, -1,
  ]);
});
