/*
 * Plays the store through a running service: topping up the wallet over the provider's page,
 * buying tiers, and earning and spending Coins. People are made with the balances and tiers a test
 * needs, requests go over HTTP, and connections show which events the service sent. Where HTTP
 * can't bring about a state, a test changes the user's row or the service's clock directly. The
 * tests share one service, so each makes a person of its own.
 */
import { once } from "node:events";
import { request } from "node:http";
import { expect, test, vi } from "vitest";
import type { AuthUser, PaymentRecord, ProgressionSnapshot } from "../../src/core/records";
import type { Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { addExperience } from "./balances";
import { users } from "./users";

const running = sharedTestService();

const DAY = 24 * 3_600_000;
const subscribe = (client: Client, plan: string, period: number) =>
  client.post("/payments/wallet/subscribe", { plan, period });
/**
 * Rounded, since some time passes between the purchase and this reading. A missing date gives NaN,
 * which fails the comparisons below.
 */
const daysLeft = (until: string | null | undefined): number =>
  Math.round((Date.parse(until ?? "") - Date.now()) / DAY);

test("a paid order fills the wallet once, a cancelled one never", async () => {
  const client = await running.person("Анна");
  const connection = await client.connect();
  // Below the minimum of 10, above the maximum of 100,000, and not a whole number.
  for (const amount of [9, 100_001, 50.5]) {
    await expect(client.post("/payments/wallet/topup", { amount })).rejects.toMatchObject({
      status: 400,
    });
  }
  const pay = async (status: string): Promise<string | null> => {
    const order = await client.post<{ payUrl: string; orderId: string }>("/payments/wallet/topup", {
      amount: 500,
    });
    const { pathname } = new URL(order.payUrl);
    expect(await (await client.fetch(pathname)).text()).toContain("500 ₽");
    const press = () =>
      client.fetch(pathname, { method: "POST", body: new URLSearchParams({ status }) });
    const back = (await press()).headers.get("location");
    expect(back).toBe(`/store?status=${status}&order=${order.orderId}`);
    // The second press finds no pending order any more, so it leads to the bare store page without
    // a status.
    return (await press()).headers.get("location");
  };
  // One after the other, the cancelled order first: the paid one is then the newest in the
  // history.
  expect([await pay("fail"), await pay("success")]).toEqual(["/store", "/store"]);
  const paid = { userId: client.id, balance: 500, amount: 500 };
  // The first wallet event already shows the paid order with a balance of 500, so the cancelled
  // one before it added nothing.
  expect(await connection.next("wallet.updated")).toEqual(paid);
  const history = await client.get<{ items: PaymentRecord[] }>("/payments/history?limit=1");
  // The limit cuts the items but not the total, which counts the failed order too.
  expect(history).toMatchObject({ items: [{ status: "paid", amount: 500 }], total: 2 });
  expect(await client.get("/auth/me")).toMatchObject({ walletBalance: 500 });
});

test("two presses at once pay once", async () => {
  const client = await running.person("Женя");
  const { payUrl } = await client.post<{ payUrl: string }>("/payments/wallet/topup", {
    amount: 500,
  });
  // The service says "continue" once it has begun with a request.
  const headers = { "content-type": "application/x-www-form-urlencoded", expect: "100-continue" };
  // The bodies are held back here, so that both requests are under way before either can be
  // settled.
  const presses = [1, 2].map(() => request(payUrl, { method: "POST", headers }));
  await Promise.all(presses.map((press) => once(press, "continue")));
  // Both handlers now read their form and then look for the pending order. The one that comes
  // second finds none; had it looked before reading, both would have paid and the balance would be
  // 1000.
  await Promise.all(presses.map((press) => once(press.end("status=success"), "response")));
  expect(await client.get("/auth/me")).toMatchObject({ walletBalance: 500 });
});

test("the provider's page stands where the client is open", async () => {
  const client = await running.person("Дина");
  const { port } = new URL(running.origin);
  const order = async (headers: Record<string, string>): Promise<string> => {
    const body = JSON.stringify({ amount: 500 });
    const path = "/api/payments/wallet/topup";
    const answer = await client.fetch(path, { method: "POST", body, headers });
    return new URL(((await answer.json()) as { payUrl: string }).payUrl).origin;
  };
  const localhost = `http://localhost:${port}`;
  expect(await order({ origin: localhost })).toBe(localhost);
  // Another scheme and port make another origin, and the link falls back to the service's own,
  // just as it does without the header.
  expect(await order({ origin: "https://localhost" })).toBe(running.origin);
  expect(await order({})).toBe(running.origin);
});

test("a tier without an end is not sold again, but Premium can still become PRO", async () => {
  // Premium without subscriptionPremiumUntil is a tier without an end.
  const client = await running.person("Глеб", { walletBalance: 5000, subscriptionPremium: true });
  await expect(subscribe(client, "premium", 1)).rejects.toMatchObject({ status: 409 });
  // The refusal comes before the charge, so neither balance has moved.
  expect(await client.get("/auth/me")).toMatchObject({ walletBalance: 5000, coinsBalance: 0 });
  await subscribe(client, "pro", 1);
  // No purchase gives a tier without an end, so the date is removed from the row by hand.
  users(running.service).get(client.id)!.subscriptionProUntil = null;
  await expect(subscribe(client, "pro", 1)).rejects.toMatchObject({ status: 409 });
  // The upgrade cost 599 - 299 = 300, and the refused purchase after it took nothing.
  expect(await client.get("/auth/me")).toMatchObject({ walletBalance: 4700 });
});

test("tiers are charged, prolonged and upgraded", async () => {
  // Exactly what the three purchases below cost: a month of Premium, three more, and the upgrade
  // to PRO for 599 - 299 = 300. It is too little for a year of PRO at 6999.
  const client = await running.person("Борис", { walletBalance: 299 + 897 + 300 });
  await expect(subscribe(client, "pro", 12)).rejects.toMatchObject({ status: 409 });
  await expect(subscribe(client, "premium", 2)).rejects.toMatchObject({ status: 400 });
  expect(await subscribe(client, "premium", 1)).toEqual({ coinsGranted: 50 });
  expect(await subscribe(client, "premium", 3)).toEqual({ coinsGranted: 150 });
  expect(await subscribe(client, "pro", 1)).toEqual({ coinsGranted: 100 });
  const me = await client.get<AuthUser>("/auth/me");
  // The Coins are 50 + 150 + 100.
  expect(me).toMatchObject({ walletBalance: 0, coinsBalance: 300, subscriptionPro: true });
  // The second purchase was added to the end of the first, which makes four months, about 120
  // days.
  expect(daysLeft(me.subscriptionPremiumUntil)).toBeGreaterThan(118);
  // PRO runs from the moment of the upgrade and not from the end of Premium, so one month is left.
  expect(daysLeft(me.subscriptionProUntil)).toBeLessThan(32);
  await expect(subscribe(client, "premium", 1)).rejects.toThrow("У вас уже активен PRO.");
});

// Each row has the time of purchase, the number of months and the expected end. The cases cover
// short months, a leap day and a date that differs between UTC and Moscow.
test.each([
  ["2027-01-31T12:00:00.000Z", 1, "2027-02-28T12:00:00.000Z"],
  // Prolonged from there, nobody loses what February lacks.
  ["2027-02-28T12:00:00.000Z", 1, "2027-03-31T12:00:00.000Z"],
  ["2027-08-31T12:00:00.000Z", 3, "2027-11-30T12:00:00.000Z"],
  ["2028-02-29T12:00:00.000Z", 12, "2029-02-28T12:00:00.000Z"],
  // One in the morning of 1 March in Moscow.
  ["2027-02-28T22:00:00.000Z", 1, "2027-03-31T22:00:00.000Z"],
])("bought on %s for %d months, it ends on %s", async (bought, period, end) => {
  // A new tier is counted from service.now(), so setting that clock sets the day of purchase.
  const clock = vi.spyOn(running.service, "now").mockReturnValue(Date.parse(bought));
  const client = await running.person("Рита", { walletBalance: 5000 });
  await subscribe(client, "premium", period);
  expect(await client.get("/auth/me")).toMatchObject({ subscriptionPremiumUntil: end });
  // The other tests use the same service and need its real clock back.
  clock.mockRestore();
});

test("a tier whose date has passed is off everywhere", async () => {
  // Both flags are set, and the dates alone tell the tiers apart: Premium ends tomorrow, PRO ended
  // yesterday.
  const client = await running.person("Глеб", {
    subscriptionPremium: true,
    subscriptionPremiumUntil: new Date(Date.now() + DAY).toISOString(),
    subscriptionPro: true,
    subscriptionProUntil: new Date(Date.now() - DAY).toISOString(),
  });
  for (const path of ["/auth/me", `/users/${client.id}`]) {
    expect(await client.get(path)).toMatchObject({
      subscriptionPremium: true,
      subscriptionPro: false,
    });
  }
});

test("levels bring Coins, and Coins buy a profile set", async () => {
  const client = await running.person("Вера", { experiencePoints: 7500, coinsBalance: 390 });
  const connection = await client.connect();
  // Given directly to the user's row: 7500 + 2000 = 9500 points, which is level 10 and half of the
  // way to the next.
  addExperience(running.service, users(running.service).get(client.id)!, 2000);
  expect(await connection.next("user.xp.updated")).toMatchObject({
    experiencePoints: 9500,
    experienceLevel: 10,
    experienceProgress: 0.5,
  });
  // The levels gained bring 110 Coins, and 390 + 110 = 500 is just enough for the set bought
  // below.
  expect(await connection.next("coins.updated")).toMatchObject({
    balance: 500,
    amount: 110,
    reason: "progression-reward",
  });

  const { store, levels } = await client.get<ProgressionSnapshot>("/users/me/progression");
  expect(levels.filter((level) => level.unlocked)).toHaveLength(10);
  const { itemKey, effectKey } = store.items[0]!;
  const wear = (key: string | null) => client.patch("/users/me/store/effect", { effectKey: key });
  // An effect can't be worn before its set is bought.
  await expect(wear(effectKey)).rejects.toMatchObject({ status: 404 });
  await client.post("/users/me/store/purchase", { itemKey });
  await expect(client.post("/users/me/store/purchase", { itemKey })).rejects.toMatchObject({
    status: 409,
  });
  expect(await wear(effectKey)).toMatchObject({
    progression: {
      summary: { coinsBalance: 0 },
      store: { items: [{ owned: true, active: true }] },
    },
  });
  expect(await client.get(`/users/${client.id}`)).toMatchObject({ activeProfileEffect: effectKey });
  // Null takes the effect off again.
  await wear(null);
});
