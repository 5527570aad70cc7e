import type { AccountTiers, Time } from "../../src/core/records";

export function hasPremium(user: AccountTiers, now: number): boolean {
  return isRunning(user.subscriptionPremium, user.subscriptionPremiumUntil, now);
}

export function hasPro(user: AccountTiers, now: number): boolean {
  return isRunning(user.subscriptionPro, user.subscriptionProUntil, now);
}

/** A past end date switches a tier off; without one the flag counts. */
function isRunning(
  flag: boolean | null | undefined,
  until: Time | null | undefined,
  now: number,
): boolean {
  return flag === true && (!until || Date.parse(until) > now);
}
