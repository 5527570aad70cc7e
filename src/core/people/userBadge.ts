import type { AccountTiers, Time } from "../records";

export type UserBadge =
  | { label: "PARTNER"; type: "partner" }
  | { label: "PRO"; type: "pro" }
  | { label: "PREMIUM"; type: "premium" };

/** The highest tier that counts now. */
export function getUserBadge(user: AccountTiers | null | undefined): UserBadge | null {
  if (!user) return null;
  if (user.isPartner) return { label: "PARTNER", type: "partner" };
  if (isTierActive(user.subscriptionPro, user.subscriptionProUntil)) {
    return { label: "PRO", type: "pro" };
  }
  if (isTierActive(user.subscriptionPremium, user.subscriptionPremiumUntil)) {
    return { label: "PREMIUM", type: "premium" };
  }
  return null;
}

/** An end date decides alone, so that a flag the service has not cleared yet does no harm. */
function isTierActive(flag: boolean | null | undefined, until: Time | null | undefined): boolean {
  return until ? Date.parse(until) > Date.now() : Boolean(flag);
}
