/*
 * Turns the tiers of an account into the texts that the payments section shows, and names payment
 * statuses.
 */
import { isTierActive } from "../../core/people/userBadge";
import type { AccountTiers, PaymentRecord, Time } from "../../core/records";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** How long each plan still runs; null when it doesn't. Premium counts only while PRO is not active. */
export function subscriptionInfo(user: AccountTiers | null): {
  premium: string | null;
  pro: string | null;
} {
  const isPro = isTierActive(user?.subscriptionPro, user?.subscriptionProUntil);
  // PRO is settled first, because Premium depends on it.
  const isPremium =
    !isPro && isTierActive(user?.subscriptionPremium, user?.subscriptionPremiumUntil);
  return {
    premium: isPremium ? formatSubscriptionRemaining(user?.subscriptionPremiumUntil) : null,
    pro: isPro ? formatSubscriptionRemaining(user?.subscriptionProUntil) : null,
  };
}

/** Of a plan that runs. */
function formatSubscriptionRemaining(until: Time | null | undefined): string {
  if (!until) return "Без срока";
  const left = Date.parse(until) - Date.now();
  const days = Math.floor(left / DAY_MS);
  // From one full day on, days and hours show: 26 hours give 1 day and 2 hours. Below that it is
  // minutes alone, so 5.5 hours give 330, and the floor of 1 keeps a running plan from showing 0.
  return days > 0
    ? `${days} д. ${Math.floor((left % DAY_MS) / HOUR_MS)} ч.`
    : `${Math.max(1, Math.floor(left / MINUTE_MS))} мин.`;
}

export function getPaymentStatusLabel(status: PaymentRecord["status"]): string {
  return { paid: "Оплачен", failed: "Ошибка", pending: "Ожидает" }[status] ?? "Ожидает";
}
