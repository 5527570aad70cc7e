/*
 * Checks the questions for leaving and for deleting a guild through their stores, against a fake
 * service. Each test answers a question with `confirm` and then compares the state with what was
 * sent, since a refused answer must not reach the service. The guild has the id 5 in the requests.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { aMember, someServerSettings } from "../aServerSettings.testing";

const LEAVE = "POST /guilds/5/leave";
const DELETE = "DELETE /guilds/5";

test("an owner leaves only by handing the guild to a member", async () => {
  const { leaving, guild, sent } = await someServerSettings({
    members: [aMember(7), aMember(8)],
  });
  const { ask, confirm } = leaving.getState();
  ask();
  // Neither no heir nor 9, who isn't a member, will do; both leave the question open.
  await confirm(null);
  await confirm(9);
  expect(leaving.getState()).toMatchObject({
    isAsked: true,
    error: "Выберите нового владельца сервера.",
  });
  await confirm(8);
  expect(leaving.getState()).toMatchObject({ isAsked: false, isDone: true, error: null });

  // Now that 8 is the owner, the user may leave without an heir, and the body of the request is
  // empty.
  guild.getState().updateGuild({ owner: { id: 8 } });
  await confirm(null);
  expect(sent(LEAVE)).toEqual([{ newOwnerId: 8 }, {}]);
});

// Spaces around the name don't matter, but its case does. A name that is blank once trimmed can't
// be confirmed at all, even by typing the same.
test.each([
  ["Полуночники", " Полуночники ", true],
  ["Полуночники", "полуночники", false],
  [" ", " ", false],
])("the guild %j ends by typing %j: %s", async (name, typed, isDone) => {
  const { deletion, service } = await someServerSettings({
    guild: { id: 5, name, owner: { id: 7 } },
  });
  await deletion.getState().confirm(typed);
  expect(deletion.getState()).toMatchObject({
    isDone,
    error: isDone ? null : "Введите название сервера для подтверждения.",
  });
  expect(service.asked.includes(DELETE)).toBe(isDone);
});

test("who is the owner no longer learns why he can't end the guild", async () => {
  const { deletion, guild, service } = await someServerSettings();
  deletion.getState().ask();
  // The owner changes between asking and confirming, so the right name is refused: the right is
  // looked up when the answer comes.
  guild.getState().updateGuild({ owner: { id: 8 } });
  await deletion.getState().confirm("Полуночники");
  expect(deletion.getState().error).toBe("Только владелец может удалить сервер.");
  expect(service.asked).not.toContain(DELETE);
});

test("a refusal stands in the question, which goes on to be there", async () => {
  const { deletion } = await someServerSettings({ answers: { [DELETE]: refused(409, "") } });
  deletion.getState().ask();
  await deletion.getState().confirm("Полуночники");
  expect(deletion.getState()).toMatchObject({
    isAsked: true,
    isDone: false,
    error: "Не удалось удалить сервер.",
  });
  deletion.getState().close();
  // Asking again clears the old error, as nothing is running any more.
  deletion.getState().ask();
  expect(deletion.getState().error).toBeNull();
});

// The request fails without an answer, so the user's own guilds decide: a list without 5 means
// that he has left, one with 5 that he hasn't.
test.each([
  [[{ id: 6 }], true, null],
  [[{ id: 5 }], false, "Не удалось покинуть сервер."],
])("without an answer the own guilds tell: %j", async (guilds, isDone, error) => {
  const answers = {
    [LEAVE]: () => Promise.reject(new Error("Network Error")),
    "GET /guilds": guilds,
  };
  const { leaving, pass } = await someServerSettings({ answers, members: [aMember(8)] });
  // Not awaited yet, so that time can be moved on while the answer is still open.
  const answered = leaving.getState().confirm(8);
  await pass(0);
  await pass(3000);
  await answered;
  expect(leaving.getState()).toMatchObject({ isDone, error });
});
