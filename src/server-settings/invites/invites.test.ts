/*
 * Checks the invitation stores against a fake service, without drawing the tab. The tests set the
 * form's state, call its actions and look at the requests sent and the state left in `steps`,
 * `links` and `form`. The last table tests the status of an invitation by itself, at a fixed time.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { GuildInvite } from "../../core/records";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { inviteStatusOf } from "./inviteState";

const CREATE = "POST /invites/5/create";
const anInvite = (id: number, changes: Partial<GuildInvite> = {}): GuildInvite => ({
  id,
  code: `код${id}`,
  usedCount: 0,
  createdAt: "2026-05-01T12:00:00Z",
  ...changes,
});

// The last column is the expected request body; null means that nothing may be sent. A permanent
// link ignores the typed minutes, so "5" doesn't appear in its body.
test.each([
  ["permanent", "5", "3.8", { maxUses: 3 }],
  ["permanent", "", "-5", { maxUses: 0 }],
  ["temporary", "1.9", "", { expiresInMinutes: 1, maxUses: 0 }],
  ["temporary", "0.5", "0", null],
  ["temporary", "", "0", null],
] as const)("a %s link for %j minutes and %j uses", async (mode, minutes, maxUses, body) => {
  const { invites, sent } = await someServerSettings({ answers: { [CREATE]: anInvite(1) } });
  invites.form.setState({ mode, minutes, maxUses });
  await invites.form.getState().create();
  expect(sent(CREATE)).toEqual(body ? [body] : []);
  const { error, notice } = invites.steps.getState();
  expect(error ?? notice).toBe(
    body ? "Приглашение создано." : "Укажите срок жизни ссылки в минутах (минимум 1).",
  );
});

test("a link that was made is told as made, also when the list can't be read", async () => {
  const { invites, pass } = await someServerSettings({
    answers: { [CREATE]: anInvite(1), "GET /invites/5/list": refused(500, "") },
  });
  await invites.form.getState().create();
  // `create` doesn't wait for the list to reload, so the failed reading has to settle before it is
  // looked at.
  await pass(0);
  expect(invites.steps.getState()).toMatchObject({ error: null, notice: "Приглашение создано." });
  expect(invites.form.getState().lastLink).toMatch(/\/invite\/код1$/);
  expect(invites.links.getState().error).toBe("Не удалось загрузить приглашения.");

  // A refused attempt must also take away the notice of the earlier success, or it would seem to
  // belong to this one.
  invites.form.setState({ mode: "temporary", minutes: "0" });
  await invites.form.getState().create();
  expect(invites.steps.getState().notice, "nothing more was made").toBeNull();
});

test("several links are revoked at once, each of them once", async () => {
  // Holds back the answer for invite 1, so that its revocation is still running while invite 2 is
  // finished.
  const late = aLateAnswer<unknown>();
  const { invites, service } = await someServerSettings({
    answers: {
      "GET /invites/5/list": [anInvite(1), anInvite(2)],
      "DELETE /invites/5/1": late.answer,
    },
  });
  await invites.links.getState().load();
  const { revoke } = invites.form.getState();
  void revoke(1);
  void revoke(1);
  await revoke(2);
  expect([...invites.steps.getState().running]).toEqual(["invite 1"]);
  await late.give(undefined);
  expect(invites.links.getState().value).toEqual([]);
  // Three calls make two requests: the second `revoke(1)` came while the first was running.
  expect(service.asked.filter((line) => line.startsWith("DELETE"))).toHaveLength(2);
});

// The cases cover a limit of 0 that 12 uses don't exhaust, an unreadable date, a limit just
// reached, and an end at exactly `now`, which outranks the used-up limit.
test.each([
  ["Активно", { usedCount: 12, maxUses: 0 }],
  ["Активно", { expiresAt: "когда-нибудь" }],
  ["Лимит использований", { usedCount: 3, maxUses: 3 }],
  ["Истекло", { usedCount: 3, maxUses: 3, expiresAt: "2026-05-01T12:00:00Z" }],
])("%s: %j", (label, changes) => {
  const now = Date.parse("2026-05-01T12:00:00Z");
  expect(inviteStatusOf(anInvite(1, changes), now).label).toBe(label);
});
