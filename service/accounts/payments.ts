/*
 * Sells tiers for roubles from the user's wallet and fills that wallet through a pretended
 * payment. A top-up stores a pending order and returns the address of its page; the button pressed
 * there settles the order, which adds the amount to the wallet or marks the order as failed.
 * Subscribing charges the wallet, sets the new end of the tier and adds Coins in one go. Orders
 * leave the pending state in settle, and pages look for pending ones, so an order is settled once.
 */
import { randomBytes } from "node:crypto";
import type { Hono } from "hono";
import { html } from "hono/html";
import { z } from "zod";
import type { Id, PaymentRecord, Time } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { readFields } from "../kernel/forms";
import { pageOrigin } from "../kernel/origins";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { sitePage } from "../kernel/sitePage";
import { DAY_MS, isoNow, isoTime, MOSCOW_MS } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { limitOf } from "../messages/pages";
import { changeCoins, changeWallet } from "./balances";
import { hasPremium, hasPro } from "./tiers";
import { users, type User } from "./users";

type Payment = PaymentRecord & { userId: Id };
type Plan = "premium" | "pro";
type Period = 1 | 3 | 12;

/**
 * Rows stay after they are settled, as they are also the user's payment history.
 */
const orders = defineTable<Payment>("payments");

/** Roubles. */
const PRICES: Record<Plan, Record<Period, number>> = {
  premium: { 1: 299, 3: 897, 12: 3499 },
  pro: { 1: 599, 3: 1797, 12: 6999 },
};
const COINS_A_MONTH: Record<Plan, number> = { premium: 50, pro: 100 };

export const payments = {
  endpoints({ signedIn }: Api): void {
    const amount = z
      .int("Сумма должна быть целым числом.")
      .min(10, "Минимальная сумма — 10 ₽.")
      .max(100_000, "Максимальная сумма — 100 000 ₽.");
    signedIn.post("/payments/wallet/topup", { amount }, ({ service, context, user, body }) => {
      const { orderId } = orders(service).insert({
        userId: user.id,
        orderId: randomBytes(8).toString("hex"),
        amount: body.amount,
        status: "pending",
        createdAt: isoNow(service),
      });
      // The order's id is the whole key to its page: the routes below ask for no session.
      return { payUrl: `${pageOrigin(context)}/pay/${orderId}`, orderId };
    });

    const purchase = { plan: z.enum(["premium", "pro"]), period: z.literal([1, 3, 12]) };
    signedIn.post("/payments/wallet/subscribe", purchase, ({ service, user, body }) => ({
      coinsGranted: subscribe(service, user, body.plan, body.period),
    }));

    signedIn.get("/payments/history", (call) => {
      const own = orders(call.service).filter(({ userId }) => userId === call.user.id);
      const offset = call.number("offset") ?? 0;
      // Newest first, then cut; the total below is taken before the cut, so a client can tell how
      // many more there are.
      const items = own.toReversed().slice(offset, offset + limitOf(call, 20));
      return { items, total: own.length };
    });
  },

  /** Stands in for the payment provider: whoever opens the page decides how the payment ends. */
  pages(site: Hono, service: Service): void {
    // A settled order is treated like an unknown one: both send the visitor back to the store.
    const pending = (orderId: string): Payment | undefined =>
      orders(service).find((one) => one.orderId === orderId && one.status === "pending");
    site.get("/pay/:orderId", (context) => {
      const payment = pending(context.req.param("orderId"));
      if (!payment) return context.redirect("/store");
      return context.html(
        sitePage(
          `Оплата заказа ${payment.orderId}`,
          html`<p>К оплате: ${payment.amount} ₽. Деньги ненастоящие.</p>
            <form method="post">
              <button name="status" value="success">Оплатить</button>
              <button name="status" value="fail">Отменить</button>
            </form>`,
        ),
      );
    });
    site.post("/pay/:orderId", async (context) => {
      const paid = (await readFields(context)).get("status") === "success";
      // Nothing waits from here on, or two presses at once would pay twice.
      const payment = pending(context.req.param("orderId"));
      if (!payment) return context.redirect("/store");
      // Before anything changes: if this throws, the order is still pending and can be paid later.
      service.storage.requireRoom();
      settle(service, payment, paid);
      return context.redirect(
        `/store?status=${paid ? "success" : "fail"}&order=${payment.orderId}`,
      );
    });
  },
};

function settle(service: Service, payment: Payment, paid: boolean): void {
  // Set for a cancelled order too, which closes it: pending() doesn't find it again.
  payment.status = paid ? "paid" : "failed";
  if (paid) {
    payment.paidAt = isoNow(service);
    const user = users(service).get(payment.userId);
    if (user) changeWallet(service, user, payment.amount);
  }
  service.changed();
}

/** Charges the wallet, moves the end of the tier and gives its Coins. */
function subscribe(service: Service, user: User, plan: Plan, period: Period): number {
  // Read before the user is changed, as both the price and the beginning of the new period depend
  // on what runs now.
  const [premium, pro] = [hasPremium(service, user), hasPro(service, user)];
  if (plan === "premium" && pro) throw refuse.conflict("У вас уже активен PRO.");
  const isRunning = plan === "pro" ? pro : premium;
  const until = plan === "pro" ? user.subscriptionProUntil : user.subscriptionPremiumUntil;
  if (isRunning && !until) throw refuse.conflict("Подписка бессрочная: продлевать нечего.");
  // The price of Premium for the same period is taken off, whatever is left of the running one: a
  // month of PRO costs 599 - 299 = 300. Prolonging a running PRO costs the full price.
  const isUpgrade = plan === "pro" && premium && !pro;
  // The charge comes before the tier and the Coins: when it is refused, the user has gained
  // nothing.
  changeWallet(service, user, (isUpgrade ? PRICES.premium[period] : 0) - PRICES[plan][period]);
  // A running tier is prolonged from its end, so no paid day is lost; one that is off begins now.
  // The end can't be missing here, since a running tier without one was refused above.
  const end = monthsAfter(isRunning ? until! : service.now(), period);
  if (plan === "pro") Object.assign(user, { subscriptionPro: true, subscriptionProUntil: end });
  else Object.assign(user, { subscriptionPremium: true, subscriptionPremiumUntil: end });
  const coins = COINS_A_MONTH[plan] * period;
  changeCoins(service, user, coins, "subscription");
  return coins;
}

/** On the same day of the month, or on the last one of a month that is too short; from a last day to a last day. */
function monthsAfter(begin: Time | number, months: Period): Time {
  // Shifted so that the UTC methods read the calendar of Moscow: 22:00 UTC on 28 February becomes
  // 01:00 on 1 March. The last line shifts it back.
  const end = new Date(Number(new Date(begin)) + MOSCOW_MS);
  const isLastDay = new Date(Number(end) + DAY_MS).getUTCDate() === 1;
  // 31 stands for "the last day", so that 28 February leads to 31 March and not to 28 March.
  const day = isLastDay ? 31 : end.getUTCDate();
  end.setUTCMonth(end.getUTCMonth() + months, day);
  // A day the month lacks runs over into the next one: 31 January plus a month gives 3 March in
  // 2027. The day is then 3 and not 31, and day 0 steps back to 28 February.
  if (end.getUTCDate() !== day) end.setUTCDate(0);
  return isoTime(Number(end) - MOSCOW_MS);
}
