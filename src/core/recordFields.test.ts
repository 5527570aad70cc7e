/*
 * Checks that the readers of records give one result for the different shapes in which a value may
 * arrive, and a plain default when it is missing.
 */
import { expect, test } from "vitest";
import {
  memberCountOf,
  ownerIdOf,
  pageOf,
  reasonsOf,
  toId,
  toIds,
  unreadCountOf,
  userOf,
} from "./recordFields";

test.each([
  ["42", 42],
  [0, null],
  [-1, null],
  ["", null],
  [true, null],
  [Infinity, null],
])("%j is the id %j", (value, id) => expect(toId(value)).toBe(id));

test("a record is read the same under each of its forms", () => {
  const anna = { id: 1, username: "Анна" };
  const page = { items: [anna], nextCursor: null, hasMore: false };
  expect([pageOf([anna]), pageOf({ items: [anna] })]).toEqual([page, page]);
  expect(pageOf(null).items).toEqual([]);
  expect([userOf(anna), userOf({ user: anna })]).toEqual([anna, anna]);
  expect([{ owner: { id: 7 } }, { ownerId: 7 }, { owner: 7 }].map(ownerIdOf)).toEqual([7, 7, 7]);
  expect([{ memberCount: 7 }, { membersCount: 7 }, { members: 7 }].map(memberCountOf)).toEqual([
    7, 7, 7,
  ]);
  expect(toIds([1, { id: 2 }, { userId: 3 }, { roleId: 4 }, null])).toEqual([1, 2, 3, 4]);
  expect([{ unreadCount: 5 }, { count: 5 }, {}].map(unreadCountOf)).toEqual([5, 5, 0]);
  // "voice" comes from both fields and is kept once; null is no string, and the blank text is
  // empty after trimming.
  expect(reasonsOf({ reason: "voice", reasons: ["voice", " ", null, "updated"] })).toEqual([
    "voice",
    "updated",
  ]);
});
