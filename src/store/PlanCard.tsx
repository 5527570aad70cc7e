/*
 * Draws the card of one plan: its status, the sum to pay for the chosen period, its features and
 * the buy button. What is shown follows from the offer: planWordsOf picks the words and tells
 * whether the plan is closed, resolveCharge gives the sum. A press hands the plan and the period
 * to the offer's onBuy, and the card keeps no state.
 */
import { Check, Crown, Gem, Star } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { formatAmount, formatRoubles } from "../core/amounts";
import { pressOnce } from "../ui/pressOnce";
import { planWordsOf } from "./planOffer";
import type { Offer } from "./planOffer";
import {
  formatMonths,
  fullPriceOf,
  isUpgrade,
  PLAN_LABELS,
  priceLineOf,
  resolveCharge,
} from "./plans";
import type { Plan } from "./plans";
import rabbitStoreImage from "./rabbit.svg";

/**
 * The text also serves as the React key in the card's list, so no two entries of one plan may
 * share it.
 */
const COMMON_FEATURES: readonly [LucideIcon, string][] = [
  [Check, "Демонстрация экрана до 2K и 60 FPS"],
  [Check, "GIF-аватар профиля"],
  [Check, "Отключено ограничение длительности голосовых записей"],
];
/**
 * The coin counts repeat PLAN_COIN_REWARD (50 and 100) as plain text, so a change there needs one
 * here.
 */
const FEATURES: Readonly<Record<Plan, readonly [LucideIcon, string][]>> = {
  premium: [
    ...COMMON_FEATURES,
    [Star, "Приоритетная очередь на новые функции"],
    [Gem, "+50 Coins за каждый оплаченный месяц"],
  ],
  pro: [
    ...COMMON_FEATURES,
    [Star, "Создание PRO сообществ"],
    [Star, "До 200 стикеров в PRO‑сервере"],
    [Gem, "+100 Coins за каждый оплаченный месяц"],
  ],
};
const MARKS: Readonly<Record<Plan, LucideIcon>> = { premium: Gem, pro: Crown };

/**
 * The large sum is what would be charged now, the caption has the full price: PRO for 12 months
 * with Premium active shows 3500 above and 6999 below.
 */
export function PlanCard({ plan, ...offer }: Offer & { plan: Plan }) {
  const { period, active } = offer;
  const { status, isActive, button, isClosed } = planWordsOf(plan, active);
  // Kept for each plan, so a running purchase of PRO leaves the Premium button ready.
  const isBuying = offer.isBuying[plan];
  const Mark = MARKS[plan];
  return (
    <section className={`panel store-card is-${plan}`} aria-labelledby={`store-${plan}`}>
      <span className="tile store-card-mark">
        <Mark aria-hidden size={24} strokeWidth={1.75} />
      </span>
      <img src={rabbitStoreImage} alt="" className="store-card-rabbit" />
      <h2 id={`store-${plan}`}>{PLAN_LABELS[plan]}</h2>
      <p className={`store-status ${isActive ? "is-active" : ""}`}>{status}</p>
      <p className="store-price">
        <span className="store-sum">{formatRoubles(resolveCharge(plan, period, active))}</span>
        <span className="muted"> / {formatMonths(period)}</span>
      </p>
      <p className="caption tabular">
        {isUpgrade(plan, active)
          ? `Апгрейд с Premium · полная цена ${formatAmount(fullPriceOf(plan, period))} ₽`
          : priceLineOf(plan)}
      </p>
      <ul className="store-features">
        {FEATURES[plan].map(([Icon, text]) => (
          <li key={text}>
            <Icon aria-hidden size={18} strokeWidth={1.75} />
            {text}
          </li>
        ))}
      </ul>
      <button
        type="button"
        className="btn store-card-button"
        disabled={isClosed}
        {...pressOnce(() => void offer.onBuy(plan, period), isBuying)}
      >
        {isBuying ? "Подключение..." : button}
      </button>
    </section>
  );
}
