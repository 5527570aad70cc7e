import { beforeEach, expect, test } from "vitest";
import { settled } from "../../../core/aClock.testing";
import { fakeService, refused } from "../../../core/api/fakeService.testing";
import type { FakeService } from "../../../core/api/fakeService.testing";
import { aGroup, heldDialogs } from "../aDialogRecord.testing";
import { createGroupAdministration } from "./groupAdministration";

let service: FakeService;
let dialogs: ReturnType<typeof heldDialogs>;
let group: ReturnType<typeof createGroupAdministration>;
const state = () => group.getState();
const record = () => dialogs.getState().dialogOf(5)!;

beforeEach(() => {
  service = fakeService();
  dialogs = heldDialogs(aGroup());
  group = createGroupAdministration(dialogs);
});

test("what is typed outlives changes by others, and goes out with what stands there now", async () => {
  state().openEditor(record());
  state().edit({ name: " Сплав " });
  dialogs.getState().put(aGroup({ name: "Байдарки", allowClearForAll: true }));
  service.answers["PATCH /dm/dialog/5"] = refused(409, "Уже занято.");
  await state().save(record(), true);
  expect(service.bodies).toEqual([
    {
      name: " Сплав ",
      allowClearForAll: true,
      allowRenameByParticipants: false,
      allowInvitesByParticipants: false,
    },
  ]);
  expect(state()).toMatchObject({ task: { about: "settings" }, error: "Уже занято." });

  service.answers["PATCH /dm/dialog/5"] = aGroup({ name: "Сплав" });
  await state().save(record(), false);
  expect(service.bodies[1]).toEqual({ name: " Сплав " });
  expect([state().task, record().name]).toEqual([null, "Сплав"]);
});

test("an edit that was given up shows again until the group changes", () => {
  state().openEditor(record());
  state().edit({ name: "Сплав" });
  state().close();
  state().openEditor(record());
  expect(state().edits).toEqual({ name: "Сплав" });
  state().close();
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
  state().openEditor(record());
  answer(aGroup({ name: "Вчетвером" }));
  await adding;
  expect([state().task, record().name]).toEqual([{ about: "settings" }, "Вчетвером"]);
});

test("a call of two moves into a new group, and needs a third for it", async () => {
  state().begin({ about: "call" });
  expect(await state().createForCall(2, [2])).toBeNull();
  expect(state().error).toBe("Выберите участника для группового звонка.");
  expect(service.asked).toEqual([]);
  service.answers["POST /dm/group-dialog"] = aGroup({ id: 8 });
  expect(await state().createForCall(2, [3, 2])).toBe(8);
  expect(service.bodies).toEqual([{ participantIds: [2, 3], forceNew: true }]);
});
