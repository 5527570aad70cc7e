/*
 * Stores entries through the real local storage and reads them back, mostly as user 1. The cases
 * cover the two ways a repeat is found, by id and by closeness in time, then the limit of 20 and
 * whose log an entry belongs to.
 */
import { beforeEach, expect, test } from "vitest";
import { clearCallLog, readCallLog, storeCallLog } from "./callLog";
import type { CallLogEntry } from "./callLog";

const NOON = Date.parse("2026-03-05T12:00:00Z");
/**
 * The id contains the seconds, so entries of different times can be joined by the time rule only.
 */
const missedAt = (seconds: number, fields: Partial<CallLogEntry> = {}): CallLogEntry => ({
  type: "missed",
  dialogId: 5,
  fromUserId: 2,
  endedAt: NOON + seconds * 1000,
  id: `5:c${seconds}:missed`,
  ...fields,
});
const left = (userId: number): CallLogEntry => ({
  type: "participant-left",
  dialogId: 5,
  userId,
  createdAt: "2026-03-05T12:00:00Z",
});
const times = () => readCallLog(5, 1).map(({ endedAt }) => (Number(endedAt) - NOON) / 1000);

beforeEach(() => localStorage.clear());

test("an entry is kept once, whoever stores it, and so are reports of one missed call", () => {
  // The entry at 9 is within ten seconds of the one at 0 and is not stored, so 11 is measured from
  // 0 and stays.
  for (const entry of [missedAt(0), missedAt(0), missedAt(9), missedAt(11)]) storeCallLog(entry);
  storeCallLog(missedAt(12, { fromUserId: 3 }));
  storeCallLog(missedAt(13, { type: "ended" }));
  expect(times()).toEqual([0, 11, 12, 13]);
});

test("people who leave together have an entry each, also without ids of their own", () => {
  for (const userId of [2, 3, 3]) storeCallLog(left(userId));
  expect(readCallLog(5, 1).map(({ userId }) => userId)).toEqual([2, 3]);
});

test("what comes without id and time is dated once, and told twice it is kept once", () => {
  const added = (id: number): CallLogEntry => ({
    type: "participant-added",
    dialogId: 5,
    actorUserId: 2,
    participants: [{ id }],
  });
  // Each call is dated when it is stored, so the ids made for the two 4s may differ; the same
  // people within ten seconds make them one.
  for (const id of [3, 4, 4]) storeCallLog(added(id));
  const [first, second, ...others] = readCallLog(5, 1);
  expect([first?.participants, second?.participants, others]).toEqual([
    [{ id: 3 }],
    [{ id: 4 }],
    [],
  ]);
  expect(first?.createdAt).toBeTruthy();
  expect(readCallLog(5, 1)).toEqual([first, second]);
});

test("a log written by others is read without its repeats, and its last 20 entries alone", () => {
  // Reading compares fixed spans of ten seconds: 1 and 9 share the first, 11 falls into the next.
  // Storing measures the distance instead.
  const stored = [null, missedAt(1), missedAt(1), missedAt(9), missedAt(11)];
  localStorage.setItem("dm-call-log:5", JSON.stringify(stored));
  expect(times()).toEqual([1, 11]);

  const many = Array.from({ length: 25 }, (_, index) => missedAt(index * 60));
  localStorage.setItem("dm-call-log:5", JSON.stringify(many));
  expect(times()).toHaveLength(20);
  storeCallLog(missedAt(9000));
  expect(JSON.parse(localStorage.getItem("dm-call-log:5")!)).toHaveLength(20);
  expect(times().at(-1)).toBe(9000);
});

test("who uses the browser next has missed nothing, and each keeps his own lines", () => {
  // Without ids, both owners' entries get the same made ones. They are compared within one owner's
  // log only, and the limit counts for each owner, so 40 are stored.
  for (const ownerId of [1, 2]) {
    for (let minute = 0; minute < 20; minute += 1) {
      storeCallLog(missedAt(minute * 60, { ownerId, fromUserId: 3, id: null }));
    }
  }
  expect(times()).toHaveLength(20);
  expect(readCallLog(5, 2)).toHaveLength(20);
  expect(readCallLog(5, 3)).toEqual([]);
});

test("of what names nobody all are told but who has called himself", () => {
  // Neither entry has an owner. User 1 sees both; user 2 began the missed call and sees only who
  // left.
  localStorage.setItem("dm-call-log:5", JSON.stringify([missedAt(0), left(3)]));
  expect([1, 2].map((id) => readCallLog(5, id).length)).toEqual([2, 1]);
});

test("a damaged log begins anew, and a cleared one is gone", () => {
  localStorage.setItem("dm-call-log:5", "{");
  storeCallLog(missedAt(0));
  expect(times()).toEqual([0]);
  clearCallLog(5);
  expect(localStorage.getItem("dm-call-log:5")).toBeNull();
});
