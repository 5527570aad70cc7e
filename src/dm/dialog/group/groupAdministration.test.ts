/*
 * Tests the group store against a fake service and a held dialog list. Each test sets replies by
 * method and path, calls the store's actions, and compares its task, error and edits with the
 * group's record in the list. Replies that are held back show what happens when the user does
 * something else before the answer.
 */
import { beforeEach, expect, test } from "vitest";
import { settled } from "../../../core/aClock.testing";
import { fakeService, refused } from "../../../core/api/fakeService.testing";
import type { FakeService } from "../../../core/api/fakeService.testing";
import { aGroup, heldDialogs } from "../aDialogRecord.testing";
import { createGroupAdministration } from "./groupAdministration";

let service: FakeService;
let dialogs: ReturnType<typeof heldDialogs>;
let group: ReturnType<typeof createGroupAdministration>;
/**
 * Read anew at each use, since a state object kept from before an action would not show its
 * changes.
 */
const state = () => group.getState();
const record = () => dialogs.getState().dialogOf(5)!;

beforeEach(() => {
  service = fakeService();
  dialogs = heldDialogs(aGroup());
  group = createGroupAdministration(dialogs);
});

test("only what was changed goes out, and what is typed meanwhile stays to be saved", async () => {
  state().openEditor(record());
  state().edit({ allowClearForAll: true });
  // The name changes in the list while the editor is open. The body must still hold only the right
  // that was edited, or saving would undo the new name.
  dialogs.getState().put(aGroup({ name: "Байдарки" }));
  service.answers["PATCH /dm/dialog/5"] = refused(409, "Уже занято.");
  await state().save(5, true);
  expect(service.bodies).toEqual([{ allowClearForAll: true }]);
  expect(state()).toMatchObject({ task: { about: "settings" }, error: "Уже занято." });

  let answer = (_reply: unknown): void => {};
  service.answers["PATCH /dm/dialog/5"] = () => new Promise((resolve) => (answer = resolve));
  const saving = state().save(5, true);
  // The fake sets answer only when the request is made, so this wait has to come before answer is
  // called.
  await settled();
  state().edit({ name: "Сплав" });
  answer(aGroup({ name: "Байдарки", allowClearForAll: true }));
  await saving;
  // The right was sent and accepted, so it leaves the edits. The name was typed after sending, so
  // it remains and keeps the window open.
  expect(state()).toMatchObject({ task: { about: "settings" }, edits: { name: "Сплав" } });
  service.answers["PATCH /dm/dialog/5"] = aGroup({ name: "Сплав" });
  await state().save(5, false);
  expect([state().task, record().name, service.bodies.at(-1)]).toEqual([
    null,
    "Сплав",
    { name: "Сплав" },
  ]);
});

test("an edit that was given up shows again until the group changes", () => {
  state().openEditor(record());
  state().edit({ name: "Сплав" });
  state().close();
  state().openEditor(record());
  expect(state().edits).toEqual({ name: "Сплав" });
  state().close();
  // The id is the same but the name differs, so the settings no longer match those the edits were
  // based on.
  state().openEditor(aGroup({ name: "Байдарки" }));
  expect(state().edits).toEqual({});
});

test("an answer for a window that was closed changes the group and no other window", async () => {
  let answer: (reply: unknown) => void = () => {};
  service.answers["POST /dm/dialog/5/participants"] = () =>
    new Promise((resolve) => (answer = resolve));
  state().begin({ about: "newcomers" });
  const adding = state().add(5, [4]);
  await settled();
  // Opening another window supersedes the pending addition: its answer still reaches the list but
  // may not clear the new task.
  state().openEditor(record());
  answer(aGroup({ name: "Вчетвером" }));
  await adding;
  expect([state().task, record().name]).toEqual([{ about: "settings" }, "Вчетвером"]);
});

test("people who were added without an answer are not reported as refused", async () => {
  // The request fails without a reply, so the group is fetched to see whether 2 and 3 are in it.
  service.answers["POST /dm/dialog/5/participants"] = () => Promise.reject(new Error("cut"));
  service.answers["GET /dm/dialog/5"] = aGroup();
  state().begin({ about: "newcomers" });
  await state().add(5, [2, 3]);
  expect([state().task, state().error]).toEqual([null, null]);
});

test("a call of two moves into a new group, and needs a third for it", async () => {
  state().begin({ about: "call" });
  // The peer is invited again: [2, 2] shrinks to one id, fewer than the two needed, so no request
  // goes out.
  expect(await state().createForCall(2, [2])).toBeNull();
  expect(state().error).toBe("Выберите участника для группового звонка.");
  expect(service.asked).toEqual([]);
  service.answers["POST /dm/group-dialog"] = aGroup({ id: 8 });
  // The peer comes first and duplicates drop out: 2 with [3, 2] becomes [2, 3].
  expect(await state().createForCall(2, [3, 2])).toBe(8);
  expect(service.bodies).toEqual([{ participantIds: [2, 3], forceNew: true }]);
});
