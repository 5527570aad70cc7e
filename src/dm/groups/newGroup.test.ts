/*
 * Checks createNewGroup against a fake service: what a refusal and a success leave in the window
 * and the list, and that closing makes a pending answer void.
 */
import { expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { Dialog } from "../../core/records";
import { aDialog } from "../list/aDialog.testing";
import { createNewGroup } from "./newGroup";

const REQUEST = "POST /dm/group-dialog";

function aWindow(answer: unknown) {
  const service = fakeService({ [REQUEST]: answer });
  const listed: Dialog[] = [];
  // Stands for the dialog list, of which the store needs just put, and records what is put there.
  const group = createNewGroup({ getState: () => ({ put: (dialog) => void listed.push(dialog) }) });
  group.getState().open();
  return { service, listed, group: group.getState };
}

test("a new group is listed at once, and a refused one stays in its window", async () => {
  const { service, listed, group } = aWindow(refused(403, "Недостаточно прав."));
  expect(await group().create([3, 2])).toBeNull();
  expect([group().isOpen, group().error, group().busy]).toEqual([
    true,
    "Недостаточно прав.",
    false,
  ]);

  // The same window tries again, now with an answer that succeeds; the ids must reach the service
  // in the order given, 3 before 2.
  service.answers[REQUEST] = aDialog(5, 0);
  expect(await group().create([3, 2])).toBe(5);
  expect(service.bodies.at(-1)).toEqual({ participantIds: [3, 2] });
  expect([group().isOpen, listed.map(({ id }) => id)]).toEqual([false, [5]]);
});

test("whoever closes the window before the answer is led nowhere", async () => {
  let answer = (_group: unknown): void => {};
  const { group } = aWindow(() => new Promise((resolve) => (answer = resolve)));
  const created = group().create([3]);
  await settled();
  group().close();
  // Opened anew, so that the late answer has a window it could wrongly close. It belongs to the
  // attempt that close() ended, so it gives null and leaves the new window open and not busy.
  group().open();
  answer(aDialog(5, 0));
  expect(await created).toBeNull();
  expect([group().isOpen, group().busy]).toEqual([true, false]);
});
