/*
 * Checks createReadMarks against a fake service and gateway: a room's mark and a slow reply are
 * merged by their times, a new connection asks again, and a reply for a closed dialog is dropped.
 */
import { expect, test } from "vitest";
import { settled } from "../../../core/aClock.testing";
import { fakeService } from "../../../core/api/fakeService.testing";
import { aGateway } from "../../../core/gateway/aGateway.testing";
import { createReadMarks } from "./readMarks";

/**
 * Takes one digit: at(5) is 12:05.
 */
const at = (minute: number) => `2026-05-01T12:0${minute}:00.000Z`;

test("the latest mark counts, whichever way it comes, and none of another dialog", async () => {
  let answer: (reply: unknown) => void = () => {};
  const pending = () => new Promise((resolve) => (answer = resolve));
  const service = fakeService({ "GET /dm/dialog/5/read": pending, "GET /dm/dialog/6/read": [] });
  const world = aGateway();
  const marks = createReadMarks(world.gateway);
  const shown = () => [...marks.getState().readAt];

  const close = marks.getState().follow(5);
  await settled();
  // The room speaks before the reply does, so user 2 keeps minute 5 over the reply's minute 1,
  // while user 3 gets his minute 2.
  world.receive("dm:5:read", { userId: 2, lastReadAt: at(5) });
  answer([
    { user: { id: 2 }, lastReadAt: at(1) },
    { user: { id: 3 }, lastReadAt: at(2) },
  ]);
  await settled();
  expect(shown()).toEqual([
    [2, at(5)],
    [3, at(2)],
  ]);

  world.receive("connect");
  await settled();
  expect(service.asked).toHaveLength(2);
  close();
  marks.getState().follow(6);
  // Answers the second request for dialog 5, which is closed by now.
  answer([{ user: { id: 2 }, lastReadAt: at(9) }]);
  await settled();
  expect(shown()).toEqual([]);
});
