/*
 * Checks the order of message lists and how new messages and older pages join them. Results are
 * compared by their ids, or by identity where the list must stay the same object.
 */
import { describe, expect, it } from "vitest";
import { aMessage } from "../aMessage.testing";
import { insertMessage, prependMessages, sortMessages } from "./messageOrder";

/**
 * The minute must be a single digit: 10 would give no valid time.
 */
const at = (id: number, minute: number) =>
  aMessage({ id, createdAt: `2024-03-05T12:0${minute}:00.000Z` });
const idsOf = (list: readonly { id: number }[]) => list.map(({ id }) => id);

describe("a channel's messages", () => {
  it("stand by time, then by id, those without a time first", () => {
    const undated = aMessage({ id: 9, createdAt: "" });
    expect(idsOf(sortMessages([at(4, 2), at(3, 2), at(8, 1), undated]))).toEqual([9, 8, 3, 4]);
  });

  it("take a live message at its time, and a message of the last one's time after it", () => {
    const list = [at(2, 1), at(5, 3)];
    // Message 3 shares minute 3 with the last one, so it is appended and its lower id doesn't
    // count.
    expect(idsOf(insertMessage(list, at(3, 3)))).toEqual([2, 5, 3]);
    expect(idsOf(insertMessage(list, at(6, 2)))).toEqual([2, 6, 5]);
    expect(idsOf(insertMessage([], at(1, 0)))).toEqual([1]);
  });

  it("hold none twice, by whatever road it comes, and keep what events have changed", () => {
    const list = [{ ...at(2, 1), content: "Исправлено" }, at(3, 2)];
    expect(insertMessage(list, at(2, 1))).toBe(list);
    expect(prependMessages(list, [at(2, 1)])).toBe(list);
  });

  it("take an older page in front, in the service's order", () => {
    const list = [at(5, 3)];
    // Message 5 is already held and drops out; 2 stays before 1, unsorted.
    expect(idsOf(prependMessages(list, [at(2, 2), at(1, 1), at(5, 3)]))).toEqual([2, 1, 5]);
  });
});
