/*
 * Checks what the guild tells in `refusal` after a voice move or a role change. The tests open
 * guild 1 with prepared answers, call the guild's own methods, and play the service themselves: by
 * calling the acknowledgement that went out with the event, or by settling a request when it suits
 * them.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { aGuildPage, answersAbout } from "./aGuildPage.testing";

const MOVE = { userId: 2, fromChannelId: 5, toChannelId: 6 };
const FAILED = "Не удалось переместить участника.";

async function aModerator() {
  const page = aGuildPage(answersAbout(1, { permissions: ["voice.move"] }));
  await page.open(1);
  const moves = () => page.sent.filter(([event]) => event === "voice.moveMember");
  return { ...page, moves };
}

test.each([
  [{}, null],
  [{ error: "Канал заполнен." }, "Канал заполнен."],
  [{ error: "" }, FAILED],
])("a moderator learns from the answer %j what came of a move", async (reply, refusal) => {
  const { guild, moves } = await aModerator();
  // A move from 5 to 5 leads nowhere, so nothing may be sent.
  guild().moveVoiceMember({ ...MOVE, toChannelId: 5 });
  expect(moves()).toEqual([]);
  // An older refusal is put there first, so that null afterwards shows the new move has cleared
  // it.
  guild().setRefusal("Прошлый отказ");
  guild().moveVoiceMember(MOVE);
  const [[, payload, answer]] = moves() as [[string, unknown, (answer: unknown) => void]];
  expect([payload, guild().refusal]).toEqual([MOVE, null]);
  // An empty `error` is still a string and so a refusal, but having no words it is told as FAILED.
  answer(reply);
  expect(guild().refusal).toBe(refusal);
});

test("nobody is moved later than the moderator wanted", async () => {
  const { disconnect, guild, moves } = await aModerator();
  disconnect();
  guild().moveVoiceMember(MOVE);
  expect([moves(), guild().refusal]).toEqual([[], FAILED]);
});

test("the refusal of one change stays in sight while another succeeds", async () => {
  let succeed = (_answer: unknown): void => {};
  const page = aGuildPage({
    ...answersAbout(1, { permissions: ["role.manage"] }),
    "POST /roles/4/assign/20": refused(403, "Недостаточно прав."),
    "POST /roles/5/assign/20": () => new Promise((resolve) => (succeed = resolve)),
  });
  await page.open(1);
  const give = (roleId: number) =>
    page.guild().toggleRole({ memberId: 20, roleId, hasRole: false });
  const changes = [give(4), give(5)];
  // The refusal of role 4 has to come before role 5 succeeds, or the test would not show that a
  // success leaves it standing.
  await changes[0];
  succeed(null);
  await changes[1];
  expect(page.guild().refusal).toBe("Недостаточно прав.");
});
