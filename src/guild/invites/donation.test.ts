/*
 * Drives the donation store through a page with a faked service, and checks what the user is told,
 * which requests went out and what reaches the guild's record. The setup opens guild 1 with one
 * prepared answer to the donation request and types 250; a test then donates, and may swap the
 * answer and donate again. A doubt about unanswered Coins lives in a stored draft outside the
 * store, so it can outlast both a reopened dialog and the store itself.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import type { AuthUser } from "../../core/records";
import { aGuildPage, answersAbout } from "../page/aGuildPage.testing";
import { createDonation } from "./donation";

const DONATE = "POST /guilds/1/store/donate";

async function openDonation(answer: unknown) {
  const page = aGuildPage({ ...answersAbout(1, {}), [DONATE]: answer });
  await page.open(1);
  const donation = page.stores.donation(1);
  donation.setState({ amount: "250" });
  // `now` is `getState` itself: each call reads the present state, where a kept result would stay
  // an old snapshot.
  return { ...page, donation, now: donation.getState };
}

test("Coins of which nobody knows whether they came are given again only when that is meant", async () => {
  const { donation, now, asked, service } = await openDonation(() =>
    Promise.reject(new Error("cut")),
  );
  await now().donate();
  expect(now().error).toContain("Возможно, изменение уже сделано");
  // An effect calls it, and takes what it returns for its end.
  expect(now().begin()).toBeUndefined();
  // The service would answer from here on, yet the next `donate` must stop at the question:
  // `begin` has emptied the amount and the error but not the doubt, so the count stays at 1.
  service.answers[DONATE] = { donated: 250 };
  donation.setState({ amount: "250" });
  await now().donate();
  expect([now().isAsked, asked(DONATE)]).toEqual([true, 1]);
  await now().donateAgain();
  expect(asked(DONATE)).toBe(2);
  expect(now()).toMatchObject({ isAsked: false, amount: "" });
  // The answered request has lifted the doubt, so this third one goes out unasked.
  donation.setState({ amount: "250" });
  await now().donate();
  expect([now().isAsked, asked(DONATE)]).toEqual([false, 3]);
});

test("Coins stay in doubt for whoever leaves the page before the answer", async () => {
  const page = await openDonation(() => new Promise(() => {}));
  // Not awaited, since the answer never comes. The doubt therefore has to be stored before the
  // reply, not when it fails.
  void page.now().donate();
  const session = {
    getState: () => ({ user: { id: 1 } as AuthUser, refreshUser: async () => {} }),
  };
  // A new store isn't busy, so only the stored doubt can hold this donation back. That draft is
  // named by user and guild, and both must match the first donation.
  const donation = createDonation({ guildId: 1, guild: page.stores.guild, session });
  donation.setState({ amount: "250" });
  void donation.getState().donate();
  expect(donation.getState().isAsked).toBe(true);
});

// The amount is rounded down before it is checked: "250.9" gives 250, while "0.5" gives 0 and
// "-50" stays below zero, so neither is sent.
test.each([
  ["250.9", [{ amount: 250 }]],
  ["0.5", []],
  ["-50", []],
])("of %j typed Coins only whole ones are given", async (amount, bodies) => {
  const { donation, now, service } = await openDonation({ donated: 250 });
  service.bodies.length = 0;
  donation.setState({ amount });
  await now().donate();
  expect(service.bodies).toEqual(bodies);
  expect(now().error).toBe(bodies.length ? null : "Введите корректное количество Coins.");
});

test("a refused donation is simply tried again", async () => {
  const { now, asked, service, guild } = await openDonation(refused(409, "Недостаточно Coins."));
  await now().donate();
  expect(now()).toMatchObject({ error: "Недостаточно Coins.", amount: "250" });
  // A refusal is an answer and leaves no doubt: the second try goes out without a question, with
  // the amount still typed.
  service.answers[DONATE] = { guild: { coinsBalance: 600 }, donated: 250 };
  await now().donate();
  expect(asked(DONATE)).toBe(2);
  expect(now()).toMatchObject({ amount: "", notice: "Сервер получил 250 Coins." });
  expect(guild().guild?.coinsBalance).toBe(600);
});

test("another server knows nothing of Coins that are on their way to the one before", async () => {
  let answer = (_reply: unknown): void => {};
  const page = await openDonation(() => new Promise((resolve) => (answer = resolve)));
  Object.assign(page.service.answers, answersAbout(2, { guild: { coinsBalance: 7 } }));
  const giving = page.now().donate();
  await page.open(2);
  const other = page.stores.donation(2);
  expect(other.getState()).toMatchObject({ busy: false, amount: "" });
  other.setState({ amount: "100" });
  // The reply for guild 1 comes while the page shows guild 2. Its balance of 600 must not replace
  // the 7 there.
  answer({ guild: { coinsBalance: 600 }, donated: 250 });
  await giving;
  expect(other.getState()).toMatchObject({ busy: false, amount: "100", notice: null });
  expect(page.guild().guild?.coinsBalance).toBe(7);
});
