/*
 * Tests the plan purchases and the wallet top-up through their stores, without drawing the page.
 * Each group has a helper that sets up a fake service and a signed-in session, then hands out
 * getState as now. The tests call the store's actions and look at the state, at the requests the
 * service was asked for and, for top-ups, at what stays in localStorage. Time is moved by hand
 * where a result depends on waiting.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { aClock, settled } from "../core/aClock.testing";
import { fakeService, refused } from "../core/api/fakeService.testing";
import type { AuthUser } from "../core/records";
import { aSignedInSession, aUser } from "../core/session/aSession.testing";
import { planWordsOf } from "./planOffer";
import { createPlanPurchases } from "./planPurchases";
import { resolveCharge } from "./plans";
import type { Period, Plan } from "./plans";
import { createTopup } from "./topup";

// createTopup reads the pending payment when it is made, so one left behind would leak into the
// next test.
beforeEach(() => localStorage.clear());

const SUBSCRIBE = "POST /payments/wallet/subscribe";
const TOPUP = "POST /payments/wallet/topup";
/**
 * An end date without the flag, so the plan counts as not active.
 */
const RAN_OUT = { subscriptionPremiumUntil: "2026-04-30T00:00:00Z" };

describe("a plan", () => {
  // now is getState itself: each call gives the current state, while a state kept in a variable
  // would grow stale.
  async function aBuyer(fields: Partial<AuthUser>, answers: Record<string, unknown> = {}) {
    const service = fakeService({ [SUBSCRIBE]: { coinsGranted: 150 }, ...answers });
    const { session } = await aSignedInSession(fields);
    const purchases = createPlanPurchases(session);
    return { service, now: purchases.getState };
  }

  // The balance of 9999 shows that money isn't what stops those purchases. In the last row the
  // upgrade costs 6999 - 3499 = 3500, one rouble more than the wallet has.
  test.each<[Plan, Period, Partial<AuthUser>, string]>([
    ["premium", 1, { walletBalance: 298 }, "Недостаточно средств. Нужно 299 ₽."],
    ["premium", 1, { walletBalance: 9999, subscriptionPro: true }, "У вас уже активен PRO."],
    [
      "pro",
      1,
      { walletBalance: 9999, subscriptionPro: true },
      "Подписка бессрочная: продлевать нечего.",
    ],
    [
      "pro",
      12,
      { walletBalance: 3499, subscriptionPremium: true },
      "Недостаточно средств. Нужно 3500 ₽.",
    ],
  ])("%s for %s is not asked for with %o", async (plan, period, fields, error) => {
    const { service, now } = await aBuyer(fields);
    await now().buy(plan, period);
    // The empty list proves that the fault was found before any request.
    expect([now().error, service.asked]).toEqual([error, []]);
  });

  test("is charged once, however often it is pressed, and beside the other plan", async () => {
    const { service, now } = await aBuyer({ walletBalance: 9999 });
    // Pressed without awaiting, so the second Premium purchase meets the first one still running:
    // three presses, two requests.
    const buying = [now().buy("premium", 3), now().buy("premium", 3), now().buy("pro", 1)];
    expect(now().isBuying).toEqual({ premium: true, pro: true });
    await buying[0];
    await Promise.all(buying);
    expect(service.asked).toEqual([SUBSCRIBE, SUBSCRIBE]);
    expect(now()).toMatchObject({ isBuying: { premium: false, pro: false }, error: null });

    // Answers are handed out in the order of the requests: Premium is refused, PRO goes through.
    // The error and the message must then stand side by side, neither wiping the other.
    const answers = [refused(409, "Premium закончился."), { coinsGranted: 100 }];
    service.answers[SUBSCRIBE] = () => answers.shift();
    await Promise.all([now().buy("premium", 3), now().buy("pro", 1)]);
    expect(now()).toMatchObject({
      error: "Premium закончился.",
      message: "Статус PRO продлён на 1 месяц. Начислено 100 Coins.",
    });
  });

  // The request breaks off in both rows, so what counts is the account read afterwards. In the
  // first it has Premium without an end date, which is longer than the old term, and the coins are
  // 50 * 12 = 600. In the second nothing is active, so the purchase has failed.
  test.each([
    [RAN_OUT, { subscriptionPremium: true, coinsBalance: 650 }, "Начислено 600 Coins.", null],
    // What was paid for before has run out meanwhile.
    [RAN_OUT, {}, null, "Не удалось списать средства."],
  ])("of %o without an answer is told by the account %o", async (had, change, message, error) => {
    const { now } = await aBuyer(
      { walletBalance: 9999, coinsBalance: 50, ...had },
      {
        [SUBSCRIBE]: () => Promise.reject(new Error("cut")),
        "GET /auth/me": aUser({ coinsBalance: 50, ...change }),
      },
    );
    // Faked after the buyer is set up, and setTimeout alone; the five seconds then pass without
    // holding up the test.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    const buying = now().buy("premium", 12);
    await vi.advanceTimersByTimeAsync(5000);
    vi.useRealTimers();
    await buying;
    expect(now().error).toBe(error);
    expect(now().message ?? "").toContain(message ?? "");
  });

  test("costs the difference on the way from Premium to PRO", () => {
    const periods: Period[] = [1, 3, 12];
    const upgrade = { premium: true, pro: false };
    // 599 - 299, 1797 - 897 and 6999 - 3499.
    expect(periods.map((period) => resolveCharge("pro", period, upgrade))).toEqual([
      300, 900, 3500,
    ]);
    // With PRO already active it is a renewal, so the full price holds even though Premium is on
    // too.
    expect(resolveCharge("pro", 12, { premium: true, pro: true })).toBe(6999);
    expect(planWordsOf("pro", upgrade).button).toBe("Апгрейд до PRO");
    expect(planWordsOf("premium", { premium: true, pro: true })).toMatchObject({
      status: "Недоступна",
      isClosed: true,
    });
    // Endless Premium can't be prolonged, but the way up to PRO stays open.
    const endless = { premium: true, pro: false, isPremiumEndless: true };
    expect(planWordsOf("premium", endless).isClosed).toBe(true);
    expect(planWordsOf("pro", endless).isClosed).toBe(false);
  });
});

describe("a top-up", () => {
  async function aWallet(answer: unknown = { payUrl: "https://pay.test/1", orderId: "1" }) {
    const service = fakeService({ [TOPUP]: answer });
    const { clock, passSettling } = aClock();
    const { session, account } = await aSignedInSession({ walletBalance: 100 });
    // Stands in for the browser's navigation, so the test can see the address and stay where it
    // is.
    const leaveFor = vi.fn<(address: string) => void>();
    const topup = createTopup({ session, clock, leaveFor });
    return { topup, now: topup.getState, service, account, leaveFor, clock, pass: passSettling };
  }
  // What is stored, as opposed to now().pending, which is the store's own copy.
  const pending = () => localStorage.getItem("wallet.pendingTopup");

  // A comma counts as the decimal sign and spaces are dropped, so "12,0" is sent as 12 and "1 000"
  // as 1000. A null body means that nothing was sent.
  test.each([
    ["", "Введите корректную сумму.", null],
    ["-5", "Введите корректную сумму.", null],
    ["12.5", "Сумма должна быть целым числом.", null],
    ["12,0", null, { amount: 12 }],
    ["1 000", null, { amount: 1000 }],
  ])("of '%s'", async (amount, error, body) => {
    const { now, service } = await aWallet();
    now().changeAmount(amount);
    await now().pay();
    expect([now().error, service.bodies[0] ?? null]).toEqual([error, body]);
  });

  // An answer without an http or https address ends like a refusal: no leaving, nothing stored,
  // and the button free again.
  test.each([null, {}, { payUrl: "javascript:alert(1)" }, refused(400, "")])(
    "answered with %o leads nowhere",
    async (answer) => {
      const { now, leaveFor } = await aWallet(answer);
      now().changeAmount("500");
      await now().pay();
      expect(now()).toMatchObject({ error: "Не удалось создать платеж.", busy: false });
      expect([leaveFor.mock.calls, pending()]).toEqual([[], null]);
    },
  );

  test("stays busy until the browser has left, and works for who comes back", async () => {
    const { now, leaveFor } = await aWallet();
    const end = now().start();
    now().changeAmount("500");
    await now().pay();
    expect([now().busy, leaveFor.mock.calls]).toEqual([true, [["https://pay.test/1"]]]);
    // A shell opens that page elsewhere.
    now().open();
    // Closing frees the store even while it is leaving, so a second payment can be started from
    // the same page.
    now().close();
    expect(now()).toMatchObject({ isOpen: false, busy: false });
    now().changeAmount("500");
    await now().pay();
    // A persisted pageshow means that the browser restored the page as it was left, still busy;
    // the listener added by start frees it.
    window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
    expect(now().busy).toBe(false);
    end();

    // An answer that comes when the user is elsewhere doesn't take him from there.
    await now().pay();
    // Still the two earlier calls: after end() the third payment is created but not followed.
    expect(leaveFor).toHaveBeenCalledTimes(2);
  });

  test("is awaited for a minute, and again at the next visit", async () => {
    localStorage.setItem("wallet.pendingTopup", '{"balance":100}');
    const { now, account, pass } = await aWallet();
    account.getMe.mockClear();
    // Started and ended at once: a timer left over from this round would push the count below past
    // 12.
    now().start()();
    const end = now().start();
    // Two minutes pass, but the looks stop after 12 * 5 s = 60 s, and the payment stays pending.
    await pass(120_000);
    expect(account.getMe).toHaveBeenCalledTimes(12);
    expect(pending()).not.toBeNull();
    end();
    now().start();
    // The new start looks again after 5 s and finds 600, more than the stored 100, so the payment
    // counts as arrived.
    account.getMe.mockResolvedValue(aUser({ walletBalance: 600 }));
    await pass(5000);
    await settled();
    expect([now().pending, pending()]).toEqual([null, null]);
  });

  test("arrives also when the account takes longer to read than the pause between two looks", async () => {
    localStorage.setItem("wallet.pendingTopup", '{"balance":100}');
    const { now, account, clock, pass } = await aWallet();
    // The first look starts at 5 s and is answered at 11 s, after the next one has come due at 10
    // s. It must still count by 12 s.
    account.getMe.mockImplementation(
      () => new Promise((answer) => clock.after(6000, () => answer(aUser({ walletBalance: 600 })))),
    );
    now().start();
    await pass(12_000);
    expect(now().pending).toBeNull();
  });

  // A failed payment is forgotten, a cancelled one stays pending.
  test.each([
    ["fail", null],
    ["cancel", '{"balance":100}'],
  ])("that ended with %s leaves %s behind", async (status, left) => {
    localStorage.setItem("wallet.pendingTopup", '{"balance":100}');
    const { now } = await aWallet();
    now().takeReturn(status);
    expect(pending()).toBe(left);
  });
});
