/*
 * Tests the users store against a fake service, together with the wording of blocks. Before each
 * test a new store has found the users 7 and 8, and the tests then set answers by method and path,
 * call actions, and look at the cards, the inputs, the error shown and the bodies sent. Answers
 * held back by hand put replies in a chosen order, and a second store built from the same storage
 * plays the reloaded page.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import type { AdminUser } from "../../core/records";
import { describeBlock, isBlocked } from "./blocks";
import { createUsers } from "./usersStore";

const NOON = Date.parse("2026-03-05T12:00:00Z");
/**
 * The key under which the fake service keeps its answer to a search; it has to match the request's
 * path, encoding included.
 */
const find = (text: string) => `GET /admin/users?query=${encodeURIComponent(text)}`;

function anAdminUser(id: number, fields: Partial<AdminUser> = {}): AdminUser {
  return {
    id,
    username: `u${id}`,
    email: `u${id}@velmora.test`,
    coinsBalance: 10,
    experiencePoints: 0,
    achievementKeys: [],
    guilds: [],
    friends: [],
    isBlocked: false,
    ...fields,
  };
}

let service: FakeService;
let users: ReturnType<typeof createUsers>;
let error: string | null;
const state = () => users.getState();
/**
 * Looks the user up anew at each call, because a change puts a new object into the list and an
 * older reference would show old values.
 */
const user = (id = 7) =>
  state()
    .found.getState()
    .value.find((one) => one.id === id)!;
/**
 * Drops requests that carry no body, such as the searches, so that the changes alone are compared.
 */
const sent = () => service.bodies.filter(Boolean);

beforeEach(async () => {
  error = null;
  service = fakeService({ [find("u")]: [anAdminUser(7), anAdminUser(8)] });
  // Has to come before createUsers, which reads the stored doubts while it builds its first state.
  sessionStorage.clear();
  users = createUsers((shown) => (error = shown), 1);
  await state().searchFor(" u ");
});

test("only what was found for the newest text shows", async () => {
  let answer = (_found: unknown): void => {};
  service.answers[find("бо")] = () => new Promise((resolve) => (answer = resolve));
  service.answers[find("бор")] = [anAdminUser(9)];
  void state().searchFor("бо");
  // Lets the request reach the service, so that answer is the resolver of "бо" before the next
  // search begins.
  await settled();
  await state().searchFor("бор");
  answer([anAdminUser(7)]);
  await settled();
  expect(state().found.getState()).toMatchObject({ value: [{ id: 9 }], loading: false });
  await state().searchFor("  ");
  expect(state().found.getState().value).toEqual([]);
  // The three are "u" from the set-up, "бо" and "бор"; blank text gives an empty list without a
  // request.
  expect(service.asked).toHaveLength(3);
});

test("a search that was under way takes nothing back that was changed meanwhile", async () => {
  const answers: ((found: unknown) => void)[] = [];
  service.answers[find("u7")] = () => new Promise((resolve) => answers.push(resolve));
  void state().searchFor("u7");
  await settled();
  await state().setFlags(7, { isPartner: true });
  // This answer was read before the flag changed. It must not reach the card, and the search is
  // asked a second time, which is what answers[1] resolves.
  answers[0]!([anAdminUser(7)]);
  await settled();
  expect(user().isPartner).toBe(true);
  answers[1]!([anAdminUser(7, { isPartner: true })]);
  await settled();
  expect(state().found.getState()).toMatchObject({ value: [{ isPartner: true }], loading: false });
});

test("Coins are given once for a press, to each person on his own", async () => {
  // The fraction is cut off, not rounded: 25.9 is sent as 25.
  state().setInputs(7, { coins: "25.9" });
  state().setInputs(8, { coins: "5" });
  service.answers["PATCH /admin/users/7/coins"] = { coinsBalance: 35, experiencePoints: 1 };
  service.answers["PATCH /admin/users/8/coins"] = refused(500);
  void state().addCoins(7);
  void state().addCoins(8);
  // The first gift to 7 is still under way under the same key, so this press sends nothing, while
  // the gift to 8 has a key of its own.
  void state().addCoins(7);
  await settled();
  expect(sent()).toEqual([
    { amount: 25, mode: "add" },
    { amount: 5, mode: "add" },
  ]);
  expect([user(7).coinsBalance, user(8).coinsBalance]).toEqual([35, 10]);
  // The accepted gift empties its field; the refused one leaves "5" there for another try.
  expect([state().inputs.get(7)?.coins, state().inputs.get(8)?.coins]).toEqual(["", "5"]);
  expect(error).toBe("Недостаточно прав.");
  // The field is empty by now. Number("") is 0, which coinsAmount turns into null, so the press
  // ends with the message.
  await state().addCoins(7);
  expect(error).toBe("Введите корректное количество Coins.");
});

test("Coins without an answer may have been given, and stay in doubt until some are", async () => {
  const path = "PATCH /admin/users/7/coins";
  const afterReload = () => [...createUsers(() => {}, 1).getState().doubtfulGifts];
  let onTheirWay: number[] = [];
  service.answers[path] = () => {
    // Looks at storage while the request is still open: the doubt must be written before the gift
    // is sent, or a reload at this moment would lose it.
    onTheirWay = afterReload();
    return Promise.reject(new Error("cut"));
  };
  state().setInputs(7, { coins: "25" });
  await state().addCoins(7);
  expect([state().inputs.get(7)?.coins, [...state().doubtfulGifts]]).toEqual(["25", [7]]);
  expect(onTheirWay).toEqual([7]);
  expect(error).toMatch(/Возможно, изменение уже сделано/);
  service.answers[path] = refused(409, "Столько Coins передать нельзя.");
  await state().addCoins(7);
  expect(afterReload(), "a refusal says nothing of the gift before").toEqual([7]);
  service.answers[path] = { coinsBalance: 60 };
  await state().addCoins(7);
  expect([user().coinsBalance, [...state().doubtfulGifts], afterReload()]).toEqual([60, [], []]);
});

test("a flag or an award changes what its reply names", async () => {
  service.answers["PATCH /admin/users/7/achievements/betaTester"] = {
    progression: {
      achievements: [
        { key: "betaTester", unlocked: true },
        { key: "x", unlocked: false },
      ],
    },
  };
  // The award's reply has no summary, so the balance stays 10, and "x" is left out because it is
  // not unlocked.
  await state().setFlags(7, { isPartner: true });
  await state().awardBeta(7);
  expect(user()).toMatchObject({
    isPartner: true,
    achievementKeys: ["betaTester"],
    coinsBalance: 10,
  });
});

describe("a block", () => {
  test.each([
    ["24", { blocked: true, durationHours: 24, reason: "Спам" }],
    ["permanent", { blocked: true, permanent: true, reason: "Спам" }],
  ] as const)("for %s is ordered and lifted", async (duration, order) => {
    const path = "PATCH /admin/users/7/block";
    const blockedUntil = new Date(Date.now() + 1000).toISOString();
    service.answers[path] = { isBlocked: true, blockedUntil, blockedReason: "Спам" };
    state().setInputs(7, { duration, reason: " Спам " });
    const again = createUsers(() => {}, 1).getState();
    // The reason alone is stored; the chosen duration does not come back in a new store.
    expect(again.inputs.get(7), "after a look at another page").toEqual({ reason: " Спам " });
    await state().toggleBlock(user());
    expect(isBlocked(user())).toBe(true);
    expect(state().inputs.get(7)?.reason).toBe("");
    // Nothing of the block is in the reply, and nothing may stay on the card.
    service.answers[path] = { isBlocked: false };
    await state().toggleBlock(user());
    expect(sent()).toEqual([order, { blocked: false }]);
    // The date must go as well, since one that still lies ahead counts as a block even when
    // isBlocked is false.
    expect([describeBlock(user()), user().blockedUntil]).toEqual([null, null]);
  });

  test.each<[what: string, fields: Partial<AdminUser>, text: string | null]>([
    ["without an end", { isBlocked: true }, "Заблокирован навсегда"],
    [
      "that ended by its date",
      { isBlocked: true, blockedUntil: "2026-03-05T11:00:00Z", blockedReason: "Спам" },
      "Заблокирован навсегда · Причина: Спам",
    ],
    [
      "that lasts, though the flag says no",
      { blockedUntil: "2026-03-06T12:00:00Z" },
      `Заблокирован до ${new Date("2026-03-06T12:00:00Z").toLocaleString("ru-RU")}`,
    ],
    ["that is over", { blockedUntil: "2026-03-05T11:00:00Z" }, null],
  ])("%s", (_what, fields, text) => {
    // NOON stands in for the clock, so 11:00 on that day is past and the next day is ahead,
    // whenever the test runs.
    expect(describeBlock(anAdminUser(7, fields), NOON)).toBe(text);
  });
});
