import type { AccountTiers, Time } from "../records";

export type UserBadge =
  | { label: "PARTNER"; type: "partner" }
  | { label: "PRO"; type: "pro" }
  | { label: "PREMIUM"; type: "premium" };

/** The badge of the highest tier that is active now. */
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

/** When there is an end date, the flag is ignored: the service may clear it late. */
export function isTierActive(
  flag: boolean | null | undefined,
  until: Time | null | undefined,
): boolean {
  return until ? Date.parse(until) > Date.now() : Boolean(flag);
}
