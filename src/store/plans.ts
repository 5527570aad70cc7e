import type { SubscriptionOrder } from "../core/api/payments";

export type Plan = SubscriptionOrder["plan"];
/** Months. */
export type Period = SubscriptionOrder["period"];

export const PLAN_LABELS: Readonly<Record<Plan, string>> = { premium: "Premium", pro: "PRO" };
export const SUBSCRIPTION_PERIOD_OPTIONS: readonly Period[] = [1, 3, 12];

/** Roubles. */
const PLAN_PRICES: Readonly<Record<Plan, Readonly<Record<Period, number>>>> = {
  premium: { 1: 299, 3: 897, 12: 3499 },
  pro: { 1: 599, 3: 1797, 12: 6999 },
};

/** For each paid month. */
export const PLAN_COIN_REWARD: Readonly<Record<Plan, number>> = { premium: 50, pro: 100 };

/** What counts of an account when it buys a plan. */
export interface ActivePlans {
  readonly premium: boolean;
  readonly pro: boolean;
  /** They run for ever: nobody can make them longer. */
  readonly isPremiumEndless?: boolean;
  readonly isProEndless?: boolean;
}

/** From Premium to PRO one pays the difference. */
export function resolveCharge(plan: Plan, period: Period, active: ActivePlans): number {
  const price = PLAN_PRICES[plan][period];
  return isUpgrade(plan, active) ? Math.max(0, price - PLAN_PRICES.premium[period]) : price;
}

export function isUpgrade(plan: Plan, active: ActivePlans): boolean {
  return plan === "pro" && active.premium && !active.pro;
}

export function isEndless(plan: Plan, active: ActivePlans): boolean {
  return Boolean(plan === "pro" ? active.isProEndless : active.isPremiumEndless);
}

export function fullPriceOf(plan: Plan, period: Period): number {
  return PLAN_PRICES[plan][period];
}

/** "1 мес — 299 ₽ · 3 мес — 897 ₽ · ...", of which no line begins with the currency. */
export function priceLineOf(plan: Plan): string {
  return SUBSCRIPTION_PERIOD_OPTIONS.map(
    (period) => `${period} мес — ${PLAN_PRICES[plan][period]}\u00a0₽`,
  ).join(" · ");
}

/** "3 месяца" */
export function formatMonths(period: Period): string {
  const words = { 1: "месяц", 3: "месяца", 12: "месяцев" };
  return `${period} ${words[period]}`;
}
