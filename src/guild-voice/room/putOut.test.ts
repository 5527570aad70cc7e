/*
 * A member whose gateway is cut reads the error, leaves himself, and must produce no "tell: " line
 * in the log.
 */
import { expect, test } from "vitest";
import { aRoom } from "./aRoom.testing";

test("who leaves on another page while his line is lost is not told that he was put out", async () => {
  const { join, gateway, room, state, log } = aRoom();
  await join(5);
  gateway.disconnect();
  expect(state().error).toMatch(/^Соединение потеряно/);
  room.leaveChannel();
  expect(log.filter((line) => line.startsWith("tell: "))).toEqual([]);
});
