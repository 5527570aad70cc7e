/*
 * Buys plans from the wallet and keeps what the page shows of it: which plans are being bought,
 * the last error and the last message. A purchase is first checked against the known account, then
 * sent, and the account is read again before success is told. When the answer is lost, the
 * account's term decides whether the purchase went through. The plans run independently but share
 * one error and one message.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getMe } from "../core/api/account";
import { attemptsByKey } from "../core/api/attemptsByKey";
import { purchaseSubscription } from "../core/api/payments";
import { sendOnce } from "../core/api/sendOnce";
import { holdPageWhile } from "../core/holdPageWhile";
import { isLongerTerm } from "../core/paidTerm";
import type { AuthUser } from "../core/records";
import type { AuthContextValue } from "../core/session/AuthProvider";
import { keptForUser } from "../core/session/keptForUser";
import { formatMonths, isEndless, PLAN_COIN_REWARD, PLAN_LABELS, resolveCharge } from "./plans";
import type { ActivePlans, Period, Plan } from "./plans";

export interface PlanPurchases {
  /** Each plan has its own running purchase. */
  readonly isBuying: Readonly<Record<Plan, boolean>>;
  readonly error: string | null;
  readonly message: string | null;
  readonly buy: (plan: Plan, period: Period) => Promise<void>;
  readonly closeNotice: () => void;
}

/**
 * The store is kept per user and not per page, and the page is held as long as either plan is
 * being bought.
 */
export const planPurchasesOf = keptForUser((session) => {
  const purchases = createPlanPurchases(session);
  holdPageWhile(purchases, ({ isBuying }) => isBuying.premium || isBuying.pro);
  return purchases;
});

/** Premium and PRO, paid from the wallet. */
export function createPlanPurchases(session: StoreApi<AuthContextValue>): StoreApi<PlanPurchases> {
  return createStore<PlanPurchases>((set, get) => {
    // Keyed by plan: Premium and PRO may run together, two purchases of one plan may not.
    const attemptOnce = attemptsByKey<Plan>({
      showRunning: (running) =>
        set({ isBuying: { premium: running.has("premium"), pro: running.has("pro") } }),
      showError: (error) => set({ error }),
    });

    async function charge(user: AuthUser, plan: Plan, period: Period): Promise<void> {
      // Compares a fresh account with the user as it was before sending. Taking the user from the
      // session here could compare the new term with itself.
      const isDone = async (): Promise<boolean | null> =>
        isLongerTerm(termOf(plan, await getMe()), termOf(plan, user));
      const send = () => purchaseSubscription({ plan, period }, user);
      const reply = await sendOnce({ send, isDone });
      // Without a reply the coins are worked out here: Premium for 12 months gives 50 * 12 = 600.
      const coins = reply
        ? (reply.coinsGranted ?? PLAN_COIN_REWARD[plan])
        : PLAN_COIN_REWARD[plan] * period;
      // Awaited before the message, so the refresh is over when success is announced.
      await session.getState().refreshUser();
      const bought = `Статус ${PLAN_LABELS[plan]} продлён на ${formatMonths(period)}.`;
      set({ message: `${bought} Начислено ${coins} Coins.` });
    }

    return {
      isBuying: { premium: false, pro: false },
      error: null,
      message: null,
      async buy(plan, period) {
        const { user } = session.getState();
        // A second press while the plan is being bought changes nothing, not even the notices.
        if (!user || get().isBuying[plan]) return;
        const error = findPurchaseFault(plan, period, user);
        // Clears what was said of the last purchase and shows a fault in the same step.
        set({ error, message: null });
        if (error) return;
        await attemptOnce(plan, () => charge(user, plan, period), {
          failure: "Не удалось списать средства.",
        });
      },
      closeNotice: () => set({ error: null, message: null }),
    };
  });
}

/** By the flags alone: the service switches them off when the time has come. */
export function activePlansOf(user: AuthUser | null): ActivePlans {
  const [premium, pro] = [Boolean(user?.subscriptionPremium), Boolean(user?.subscriptionPro)];
  return {
    premium,
    pro,
    isPremiumEndless: premium && !user?.subscriptionPremiumUntil,
    isProEndless: pro && !user?.subscriptionProUntil,
  };
}

/** Why the service need not be asked, or null. */
function findPurchaseFault(plan: Plan, period: Period, user: AuthUser): string | null {
  // The price comes last, as it matters only for a plan that can be bought. A missing balance
  // counts as 0.
  const active = activePlansOf(user);
  if (plan === "premium" && active.pro) return "У вас уже активен PRO.";
  if (isEndless(plan, active)) return "Подписка бессрочная: продлевать нечего.";
  const price = resolveCharge(plan, period, active);
  return (user.walletBalance ?? 0) < price ? `Недостаточно средств. Нужно ${price} ₽.` : null;
}

/**
 * Flag and date are taken together and for one plan, so that buying PRO is never judged by
 * Premium's term.
 */
function termOf(plan: Plan, user: AuthUser) {
  return plan === "pro"
    ? { isActive: user.subscriptionPro, until: user.subscriptionProUntil }
    : { isActive: user.subscriptionPremium, until: user.subscriptionPremiumUntil };
}
