/*
 * Checks the reading of a guild's PRO record and the purchase that changes it. The first table
 * calls guildProOf directly with a fixed time; the other tests drive the pro store against a fake
 * service and look at the notice, the error and the guild afterwards.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { Guild } from "../../core/records";
import { someServerSettings } from "../aServerSettings.testing";
import { guildProOf } from "./guildPro";

const UPGRADE = "POST /guilds/5/pro";
/**
 * A fixed present, so that the number of days left does not depend on when the tests run.
 */
const NOW = Date.parse("2026-05-01T12:00:00Z");
/**
 * One and a half days after NOW, which rounds up to 2 days left.
 */
const IN_36_HOURS = "2026-05-03T00:00:00Z";

// The columns are the record's fields, the days left, the price and the button's words. Told days
// are rounded down, 3.7 to 3, and 0 told days give way to the end date. A date alone counts as
// history and gives 4500, unless proHasHistory is false; a date that cannot be parsed counts as
// none.
test.each<[Partial<Guild>, number, number, string]>([
  [{}, 0, 5000, "Сделать сервер PRO"],
  [{ isPro: true }, 0, 5000, "Продлить PRO сервера"],
  [{ isPro: true, proRemainingDays: 3.7 }, 3, 5000, "Продлить PRO сервера"],
  [
    { isPro: true, proRemainingDays: 0, proExpiresAt: IN_36_HOURS },
    2,
    4500,
    "Продлить PRO сервера",
  ],
  [{ proExpiresAt: IN_36_HOURS }, 0, 4500, "Продлить PRO сервера"],
  [{ proExpiresAt: IN_36_HOURS, proHasHistory: false }, 0, 5000, "Сделать сервер PRO"],
  [{ proExpiresAt: "когда-нибудь" }, 0, 5000, "Сделать сервер PRO"],
])("%j", (changes, remainingDays, cost, action) => {
  const pro = guildProOf({ id: 5, name: "", ...changes }, NOW);
  expect(pro).toMatchObject({ remainingDays, cost, action });
});

// The upper-case mode checks that case is ignored, and its cost of 10 that the account's wording
// wins over a price. The \s lets the thousands be parted by any kind of space.
test.each([
  [{ proActionMode: "ACCOUNT", proActionCost: 10 }, /продлен от активной PRO-подписки аккаунта/],
  [{ proActionMode: "coins", proActionCost: 4500 }, /обновлен за 4\s500 Coins\.$/],
  [{}, /^Статус PRO сервера обновлен\.$/],
])("%j", async (reply, words) => {
  const { pro, steps, guild } = await someServerSettings({
    answers: { [UPGRADE]: { isPro: true, ...reply } },
  });
  pro.getState().ask();
  await pro.getState().confirm();
  expect(steps.getState().notice).toMatch(words);
  expect(pro.getState().isAsked).toBe(false);
  // The reply carries no name, so finding it here proves that the reply was merged into the guild
  // and did not replace it.
  expect(guild.getState().guild).toMatchObject({ name: "Полуночники", isPro: true });
});

test("a refusal closes the question and stays on the card", async () => {
  const { pro } = await someServerSettings({
    answers: { [UPGRADE]: refused(409, "Недостаточно Coins.") },
  });
  pro.getState().ask();
  await pro.getState().confirm();
  expect(pro.getState()).toMatchObject({ isAsked: false, error: "Недостаточно Coins." });
  // Asking again only opens the question; the refusal stays until something else clears it.
  pro.getState().ask();
  expect(pro.getState()).toMatchObject({ isAsked: true, error: "Недостаточно Coins." });
});

test.each([
  ["has come", { isPro: true, proExpiresAt: IN_36_HOURS }, "Статус PRO сервера обновлен.", null],
  ["has run out", { isPro: false }, null, "Не удалось сделать сервер PRO."],
])("without an answer the guild tells: PRO %s", async (_, record, notice, error) => {
  // The page and the service begin with the same end date, so only the first row, which overrides
  // it with a later one, shows a longer term.
  const PAST = "2026-04-30T00:00:00Z";
  const { pro, steps, guild, pass } = await someServerSettings({
    answers: {
      [UPGRADE]: () => Promise.reject(new Error("Network Error")),
      "GET /guilds/5": { id: 5, name: "Полуночники", proExpiresAt: PAST, ...record },
    },
  });
  // As the page knew it, before the time was over.
  guild.getState().updateGuild({ isPro: true, proExpiresAt: PAST });
  // Not awaited yet: time has to be moved on by pass while the confirmation is still under way.
  const answered = pro.getState().confirm();
  await pass(0);
  await pass(3000);
  await answered;
  expect(steps.getState().notice).toBe(notice);
  expect(pro.getState().error).toBe(error);
});
