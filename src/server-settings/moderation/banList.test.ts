/*
 * Checks the search through the bans, then lifting them: two at a time with one refused, and
 * without the right to do so. The service is a fake whose answers can be swapped in the middle of
 * a test, which is how a change made by somebody else is played.
 */
import { expect, test } from "vitest";
import type { GuildBan } from "../../core/records";
import { refused } from "../../core/api/fakeService.testing";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { findBans } from "./banList";

/**
 * The ban's id is 100 above the user's, so mixing up the two would show. The expected lists below
 * hold user ids.
 */
const aBan = (id: number, username: string, reason: string | null = null): GuildBan => ({
  id: id + 100,
  user: { id, username },
  reason,
});
/**
 * The word "спам" stands in the first ban's name and in the second one's reason, so one query
 * tests both fields.
 */
const BANS = [aBan(1, "Спамер", "Реклама"), aBan(2, "Грубиян", "спам и ругань"), aBan(3, "Тень")];

test.each([
  ["  СПАМ ", [1, 2]],
  ["реклама", [1]],
  ["", [1, 2, 3]],
  ["никто", []],
])("looking for %j", (query, ids) => {
  expect(findBans(BANS, query).map(({ user }) => user.id)).toEqual(ids);
});

test("bans are lifted side by side, and after a refusal the list tells what others have lifted", async () => {
  const late = aLateAnswer<unknown>();
  const { bans, pass, service } = await someServerSettings({
    answers: {
      "GET /guilds/5/members/bans": BANS,
      "POST /guilds/5/members/bans/1/unban": late.answer,
      "POST /guilds/5/members/bans/2/unban": refused(404, ""),
    },
  });
  await bans.list.getState().load();
  // Stays unanswered until late.give, so the next lift starts while this one is running.
  void bans.unban(1);
  // From now on the service lists only users 1 and 2, as if somebody else had lifted the ban of
  // user 3.
  service.answers["GET /guilds/5/members/bans"] = BANS.slice(0, 2);
  // The refusal makes unban read the list again, which drops user 3.
  await bans.unban(2);
  await pass(0);
  expect(bans.steps.getState().error).toBe("Не удалось снять бан.");
  // The first lift now succeeds and takes user 1 out of the list that was read again, leaving user
  // 2 alone.
  await late.give(undefined);
  await pass(60_000);
  expect(bans.steps.getState().notice, "until the next step").toBe("Пользователь разблокирован.");
  expect(bans.list.getState().value.map(({ user }) => user.id)).toEqual([2]);
});

test("who may only kick sees the bans and lifts none", async () => {
  const { bans, rights, service } = await someServerSettings({
    guild: { id: 5, name: "Полуночники", owner: { id: 8 } },
    guildPermissions: new Set(["member.kick"]),
  });
  // The right to kick is enough to open the list of bans.
  expect(rights.getState().canModerateMembers).toBe(true);
  await bans.unban(1);
  expect(bans.steps.getState().error).toBe("Недостаточно прав для снятия бана.");
  expect(service.asked.filter((line) => line.includes("unban"))).toEqual([]);
});
