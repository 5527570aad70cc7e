/*
 * Tells whether a paid tier holds now: its flag must be set and its end not over, so a flag may
 * stay true after the tier has run out.
 */
import type { AccountTiers } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { isOver } from "../kernel/time";

export function hasPremium(service: Service, user: AccountTiers): boolean {
  return user.subscriptionPremium === true && !isOver(service, user.subscriptionPremiumUntil);
}

export function hasPro(service: Service, user: AccountTiers): boolean {
  return user.subscriptionPro === true && !isOver(service, user.subscriptionProUntil);
}
