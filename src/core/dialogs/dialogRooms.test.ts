/*
 * Drives the store of held rooms through a pretended gateway and reads the result in two places:
 * the events sent, and `voiceStates`. Each test gets a new gateway and store, still disconnected,
 * so a test that expects joins has to connect first. Leaving is decided in a microtask, which is
 * why `settled` is awaited before looking for a "dm.leave".
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../aClock.testing";
import { aGateway } from "../gateway/aGateway.testing";
import { toServiceTime } from "../serviceTime";
import { createDialogRooms } from "./dialogRooms";
import { heldRooms } from "./heldRooms";

let world: ReturnType<typeof aGateway>;
let rooms: ReturnType<typeof createDialogRooms>;

const hold = (dialogId: number) => rooms.getState().hold(dialogId);
const voiceIn = (dialogId: number) => rooms.getState().voiceStates.get(dialogId);
const tellVoice = (dialogId: number, userIds: unknown, callId: unknown = "c") =>
  world.receive(`dm:${dialogId}:voice.users`, { dialogId, userIds, callId });
/** What has been sent since the last look, as "dm.join 5". */
function sentNow(): string[] {
  // `splice(0)` empties the log, so each look shows only what came after the one before. An emit
  // while disconnected would show up too, as "kept for later".
  return world.sent
    .splice(0)
    .map(([event, payload]) => `${String(event)} ${(payload as { dialogId: number }).dialogId}`);
}

beforeEach(() => {
  world = aGateway();
  rooms = createDialogRooms(world.gateway);
  // Vitest runs the function returned here after the test, which ends the listening.
  return rooms.getState().start();
});

test("a room is joined for its first holder and left by its last, again after each connection", async () => {
  const letGo = hold(5);
  expect(sentNow(), "nothing waits for the connection").toEqual([]);
  world.connect();
  const letGoToo = hold(5);
  expect(sentNow()).toEqual(["dm.join 5"]);

  letGo();
  // The second call must count for nothing: otherwise it would use up the other holder's share and
  // the room would be left.
  letGo();
  await settled();
  expect(sentNow()).toEqual([]);
  world.disconnect();
  world.connect();
  expect(sentNow()).toEqual(["dm.join 5"]);

  letGoToo();
  // The count goes from 1 to 0 and back to 1 before the microtask looks at it.
  const letGoAtLast = hold(5);
  await settled();
  expect(sentNow(), "a view drawn anew stays").toEqual([]);
  letGoAtLast();
  await settled();
  expect(sentNow()).toEqual(["dm.leave 5"]);
});

test("of several rooms those are held that are wanted now", async () => {
  world.connect();
  const holdAll = heldRooms(rooms);
  holdAll([5, 6]);
  holdAll([6, 7]);
  await settled();
  // 5 is let go before 7 is held, yet its leave comes last because it waits for the microtask; 6
  // stays held and sends nothing.
  expect(sentNow()).toEqual(["dm.join 5", "dm.join 6", "dm.join 7", "dm.leave 5"]);
  holdAll([]);
  await settled();
  expect(sentNow()).toEqual(["dm.leave 6", "dm.leave 7"]);
});

test("the service's time is learned from each message that comes in", () => {
  const HOUR_MS = 3_600_000;
  const comes = (event: string, ahead: number) =>
    world.receive(event, { createdAt: new Date(Date.now() + ahead).toISOString() });
  // The offset is an hour after the message, and the edit stamped with the present doesn't move
  // it.
  comes("dm:5:message", HOUR_MS);
  comes("dm:5:message.edit", 0);
  expect(toServiceTime(0) / HOUR_MS).toBeCloseTo(1, 3);
  comes("channel:7:message", 0);
  expect(toServiceTime(0) / HOUR_MS).toBeCloseTo(0, 3);
});

test("a later holder finds who is in the call", async () => {
  world.connect();
  const letGo = hold(5);
  // Ids are made numbers, and repeated or impossible ones dropped: [3, 4] remains, and 42 becomes
  // "42". The next event names no dialog in its payload, so it changes nothing.
  tellVoice(5, ["3", 3, 0, -1, "x", 4], 42);
  world.receive("dm:5:voice.users", { userIds: [9] });
  tellVoice(6, [1]);
  hold(5)();
  expect(voiceIn(5)).toEqual({ userIds: [3, 4], callId: "42" });
  expect(voiceIn(6), "nobody holds this one").toBeUndefined();
  tellVoice(5, undefined, null);
  expect(voiceIn(5)).toEqual({ userIds: [], callId: null });
  letGo();
  await settled();
  expect(voiceIn(5)).toBeUndefined();
});

test("who is removed from a dialog and added again comes back into its room", async () => {
  world.connect();
  const letGo = hold(5);
  tellVoice(5, [3]);
  sentNow();
  world.receive("dm.dialog.removed", { dialogId: 5 });
  expect(voiceIn(5)).toBeUndefined();
  // This connection asks for the room while it is still marked closed. The refresh must therefore
  // join again although a join has been sent; the second refresh finds the mark gone.
  world.connect();
  expect(sentNow(), "refused without a word").toEqual(["dm.join 5"]);
  world.receive("dm.dialogs.refresh", { dialogId: 6, reason: "participants-added" });
  world.receive("dm.dialogs.refresh", { dialogId: 5, reason: "participants-added" });
  world.receive("dm.dialogs.refresh", { dialogId: 5, reason: "updated" });
  expect(sentNow()).toEqual(["dm.join 5"]);

  world.receive("dm.dialog.removed", { dialogId: 5 });
  letGo();
  await settled();
  expect(sentNow(), "there is nothing to leave").toEqual([]);
  hold(5);
  expect(sentNow()).toEqual(["dm.join 5"]);
});
