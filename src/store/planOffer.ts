/*
 * Turns a plan and the account's active plans into the words and the closed state shown by
 * whatever sells plans. It keeps no state and knows no prices.
 */
import { isEndless, isUpgrade, PLAN_LABELS } from "./plans";
import type { ActivePlans, Period, Plan } from "./plans";

/** What all that sells plans needs to know. */
export interface Offer {
  readonly period: Period;
  readonly active: ActivePlans;
  readonly isBuying: Readonly<Record<Plan, boolean>>;
  readonly onBuy: (plan: Plan, period: Period) => Promise<void>;
}

interface PlanWords {
  readonly status: string;
  readonly isActive: boolean;
  /** On the plan's card. */
  readonly button: string;
  /** On the button at the top of the page. */
  readonly call: string;
  /** It can't be bought now. */
  readonly isClosed: boolean;
}

/**
 * The order of the cases matters: Premium under PRO comes first, then plans without an end, then
 * renewal, upgrade and first purchase.
 */
export function planWordsOf(plan: Plan, active: ActivePlans): PlanWords {
  // An account with both flags sees Premium as unavailable, not as active.
  if (plan === "premium" && active.pro) {
    return {
      status: "Недоступна",
      isActive: false,
      button: "Недоступно",
      call: "Premium недоступен",
      isClosed: true,
    };
  }
  const isActive = active[plan];
  const status = isActive ? "Активна" : "Не активна";
  // Must come before the renewal words, or an endless plan would offer to be prolonged.
  if (isEndless(plan, active)) {
    const call = `${PLAN_LABELS[plan]} без срока`;
    return { status, isActive, button: "Без срока", call, isClosed: true };
  }
  if (plan === "premium") {
    return {
      status,
      isActive,
      button: isActive ? "Продлить" : "Подключить",
      call: isActive ? "Продлить Premium" : "Подключить Premium",
      isClosed: false,
    };
  }
  // Here Premium is active and PRO is not, so the status still says that PRO is inactive.
  if (isUpgrade(plan, active)) {
    const upgrade = "Апгрейд до PRO";
    return { status, isActive, button: upgrade, call: upgrade, isClosed: false };
  }
  return {
    status,
    isActive,
    button: isActive ? "Продлить" : "Подключить",
    call: isActive ? "Продлить PRO" : "Оформить PRO",
    isClosed: false,
  };
}
