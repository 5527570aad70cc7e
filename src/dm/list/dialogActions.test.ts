import { expect, test } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { IdLike } from "../../core/recordFields";
import type { Dialog } from "../../core/records";
import { aDialog } from "./aDialog.testing";
import { createDialogActions } from "./dialogActions";

/**
 * The answers are keyed by method and path, and a test may replace one between two calls.
 */
function aList(answers: Record<string, unknown>) {
  const service = fakeService(answers);
  const done: unknown[] = [];
  // Starts pinned and not muted, so that either preference can be seen to change. Whatever is put
  // replaces it, and dialogOf gives it for every id.
  let dialog: Dialog = aDialog(5, 0, { preference: { pinnedAt: "2026-05-01", muted: false } });
  const world = aGateway();
  world.connect();
  const time = aClock();
  const actions = createDialogActions({
    gateway: world.gateway,
    clock: time.clock,
    dialogs: {
      getState: () => ({
        dialogOf: () => dialog,
        put: (next: Dialog) => void (dialog = next),
        reload: () => void done.push("dialogs read"),
      }),
    },
    friends: { getState: () => ({ reload: () => void done.push("friends read") }) },
    notices: {
      getState: () => ({ setDialogMuted: (id: IdLike, muted: boolean) => done.push([id, muted]) }),
    },
    call: { getState: () => ({ endCallWith: () => void done.push("call ended") }) },
  });
  return {
    service,
    world,
    time,
    done,
    // A function, so that it reads the dialog as it is at the call and not as it was at the start.
    preference: () => dialog.preference,
    actions: actions.getState,
  };
}

test("a preference changes when the service has it, here and in the notices", async () => {
  const PREFERENCES = "PATCH /dm/dialog/5/preferences";
  const { service, done, preference, actions } = aList({
    [PREFERENCES]: { pinnedAt: "2026-05-01", muted: true },
  });
  actions().setMuted(5, true);
  // The second press comes while the first is still running: one request and one note to the
  // notices are expected.
  actions().setMuted(5, true);
  await settled();
  expect([preference()?.muted, done, service.asked]).toEqual([true, [[5, true]], [PREFERENCES]]);

  service.answers[PREFERENCES] = refused(503, "Позже.");
  actions().setPinned(5, false);
  await settled();
  // The refusal leaves the pin as it was and shows the service's own words.
  expect([preference()?.pinnedAt, actions().error]).toEqual(["2026-05-01", "Позже."]);
});

test("replies that overtake each other take no preference back", async () => {
  const answers: ((saved: unknown) => void)[] = [];
  const { preference, actions } = aList({
    "PATCH /dm/dialog/5/preferences": () => new Promise((resolve) => answers.push(resolve)),
  });
  actions().setMuted(5, true);
  actions().setPinned(5, false);
  await settled();
  // The later request is answered first. Only its pin is taken, so muted is still false after this
  // step.
  answers[1]!({ pinnedAt: null, muted: true });
  await settled();
  // The earlier reply still says pinned, but it was asked about muting: only muted is taken from
  // it, and the pin stays null.
  answers[0]!({ pinnedAt: "2026-05-01", muted: true });
  await settled();
  expect(preference()).toEqual({ pinnedAt: null, muted: true });
});

test("a refused block is told in its question, and a done one closes it", async () => {
  const BLOCK = "POST /friends/block/3";
  const { service, done, actions } = aList({ [BLOCK]: refused(403) });
  actions().ask({ about: "block", friend: { id: 3, username: "Борис" } });
  expect(await actions().block(3)).toBe(false);
  // The question has to stay, because it is where the error is shown.
  expect(actions().question).not.toBeNull();
  expect(actions().asked.error).toBe("Недостаточно прав.");

  service.answers[BLOCK] = undefined;
  expect(await actions().block(3)).toBe(true);
  // The order counts: the call ends before anything is read again.
  expect([actions().question, done]).toEqual([
    null,
    ["call ended", "friends read", "dialogs read"],
  ]);

  const other = { about: "leave", dialog: aDialog(5, 0) } as const;
  actions().ask({ about: "block", friend: { id: 3, username: "Борис" } });
  const late = actions().block(3);
  // Another question takes the place of the first before the answer arrives. The block is done,
  // yet it must neither close the new question nor report true.
  actions().ask(other);
  expect(await late, "nobody is led away by it any more").toBe(false);
  expect(actions().question).toBe(other);
});

test("a dialog is cleared now or not at all, and the question waits until it is", async () => {
  const { world, time, actions } = aList({});
  const question = { about: "clear", dialog: aDialog(5, 0), friend: null } as const;
  const clear = () => actions().clear(5, "all");
  actions().ask(question);
  // Without a connection nothing may be sent, nor kept to be sent later.
  world.disconnect();
  await clear();
  expect([world.sent, actions().question]).toEqual([[], question]);
  expect(actions().asked.error).toMatch(/не отвечает/);

  world.connect();
  // Not awaited yet: the event is expected to be out at once, and the promise ends only when the
  // fake clock has moved 10 seconds without an answer.
  const refused = clear();
  expect(world.sent).toEqual([["dm.clear", { dialogId: 5, scope: "all" }]]);
  await time.passSettling(10_000);
  await refused;
  expect(actions().asked.error, "the service says nothing of what it refuses").toMatch(/проверьте/);

  // The same call once more, now answered by the event that carries the dialog's number in its
  // name. The old error goes together with the question.
  const done = clear();
  world.receive("dm:5:clear", { dialogId: 5 });
  await done;
  expect([actions().question, actions().asked.error]).toEqual([null, null]);
});
