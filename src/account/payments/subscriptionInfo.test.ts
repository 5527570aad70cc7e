/*
 * Checks the texts for both plans against a fixed present, each case giving a user and the
 * expected premium and pro.
 */
import { expect, test, vi } from "vitest";
import { subscriptionInfo } from "./subscriptionInfo";

const NOW = Date.parse("2026-05-01T12:00:00Z");
const inHours = (hours: number): string => new Date(NOW + hours * 3_600_000).toISOString();

// In the last seconds, 0.005 hours is 18 seconds: zero whole minutes, raised to 1. With both plans
// ahead, PRO silences Premium despite its 99 hours.
test.each([
  ["a flag without an end", { subscriptionPremium: true }, "Без срока", null],
  [
    "a flag past its end",
    { subscriptionPremium: true, subscriptionPremiumUntil: inHours(-1) },
    null,
    null,
  ],
  ["an end ahead without a flag", { subscriptionProUntil: inHours(26) }, null, "1 д. 2 ч."],
  [
    "both",
    { subscriptionPremiumUntil: inHours(99), subscriptionProUntil: inHours(5.5) },
    null,
    "330 мин.",
  ],
  ["the last seconds", { subscriptionProUntil: inHours(0.005) }, null, "1 мин."],
  ["an end that can't be read", { subscriptionProUntil: "soon" }, null, null],
])("%s", (_what, user, premium, pro) => {
  vi.spyOn(Date, "now").mockReturnValue(NOW);
  expect(subscriptionInfo(user)).toEqual({ premium, pro });
});
