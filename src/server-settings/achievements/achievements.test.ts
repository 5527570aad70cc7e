/*
 * Drives the achievements part of the server settings against a prepared service and checks the
 * requests it sends as well as the state it ends in. The tests cover creating an achievement,
 * merging a creation whose answer comes after the list was read, and giving or taking back an
 * achievement for a chosen member. Late answers are held back by hand, so the order of calls
 * inside each test is what it examines.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { aLateAnswer, aMember, someServerSettings } from "../aServerSettings.testing";

const CREATE = "POST /guilds/5/achievements";

test("a new achievement comes first, and the next one keeps its look", async () => {
  const { achievements, sent, service } = await someServerSettings({
    answers: { "GET /guilds/5/achievements": [{ id: 1, title: "Первый" }], [CREATE]: { id: 2 } },
  });
  const { list, form, steps } = achievements;
  await list.getState().load();
  // A title of blanks alone must send nothing: the single request expected below belongs to the
  // second create.
  form.setState({ title: " ", description: " " });
  await form.getState().create();
  form.setState({ title: " Герой ", icon: "" });
  await form.getState().create();
  // The title goes out trimmed, and the blank description and empty icon are left out of the body.
  expect(sent(CREATE)).toEqual([{ title: "Герой", color: "#4ad8c5" }]);
  expect(list.getState().value).toMatchObject([{ id: 2 }, { id: 1 }]);
  expect(form.getState()).toMatchObject({ title: "", description: "", color: "#4ad8c5" });

  service.answers[CREATE] = refused(409, "Достигнут лимит.");
  form.setState({ title: "Ещё один" });
  await form.getState().create();
  expect(steps.getState().error).toBe("Достигнут лимит.");
  expect(form.getState().title).toBe("Ещё один");
});

test("a new achievement that was read before its answer came stands there once", async () => {
  const late = aLateAnswer<unknown>();
  const { achievements, pass } = await someServerSettings({
    answers: { "GET /guilds/5/achievements": [{ id: 2, title: "Герой" }], [CREATE]: late.answer },
  });
  const { list, form } = achievements;
  form.setState({ title: "Герой" });
  void form.getState().create();
  await pass(0);
  await list.getState().load();
  await late.give({ id: 2, title: "Герой" });
  expect(list.getState().value).toHaveLength(1);
});

test("an achievement is given to the one chosen for it, and not taken back meanwhile", async () => {
  const late = aLateAnswer<unknown>();
  const { achievements, service, guild } = await someServerSettings({
    answers: { "POST /guilds/5/achievements/1/award": late.answer },
    members: [aMember(42), aMember(43)],
  });
  const { choose, award, revoke } = achievements.form.getState();
  await award(1);
  choose(1, 42);
  choose(2, 43);
  // Requests made so far are cut off here, so the comparison below holds just what follows.
  const asked = service.asked.length;
  void award(1);
  // Skipped, since the award of the same achievement still waits for its answer; achievement 2 is
  // free, so its revoke goes out at once.
  void revoke(1);
  await revoke(2);
  await late.give(undefined);
  await revoke(1);
  // Member 42 is chosen for achievement 1 but no longer in the guild, so the last award sends
  // nothing.
  guild.setState({ members: [aMember(43)] });
  await award(1);
  expect(service.asked.slice(asked)).toEqual([
    "POST /guilds/5/achievements/1/award",
    "DELETE /guilds/5/achievements/2/award/43",
    "DELETE /guilds/5/achievements/1/award/42",
  ]);
});
