/*
 * Shows what the account has paid for and still holds: the two plans, the coin balance and the
 * latest payments. Plans and coins come from the signed-in user, while the history and its total
 * come from the payments reading in the settings. The tile with the total and the history card
 * look at that same reading, so one load serves both.
 */
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { formatAmount, formatCoins, formatRoubles } from "../../core/amounts";
import { formatExactTime } from "../../core/dates";
import type { PaymentRecord } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { PLAN_LABELS, priceLineOf } from "../../store/plans";
import type { Plan } from "../../store/plans";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useAccountSettings } from "../accountSettings";
import { useShownReading } from "../../ui/useShownReading";
import { getPaymentStatusLabel, subscriptionInfo } from "./subscriptionInfo";
import "./payments.css";

export function PaymentsSection() {
  return (
    <>
      <PlansCard />
      <Balances />
      <HistoryCard />
    </>
  );
}

function PlansCard() {
  // Null stands for a plan that doesn't run, and a running plan has a text even without an end
  // date. Premium is null whenever PRO runs, so the two tiles are never active together.
  const plans = useAuth(({ user }) => subscriptionInfo(user));
  return (
    <SettingsCard title="Подписка">
      <div className="account-fields">
        <PlanTile plan="premium" remaining={plans.premium} />
        <PlanTile plan="pro" remaining={plans.pro} />
      </div>
      {plans.pro !== null && (
        <p className="caption">Premium недоступен при активной подписке PRO.</p>
      )}
    </SettingsCard>
  );
}

/** `remaining` is null while the plan doesn't run. */
function PlanTile({ plan, remaining }: { plan: Plan; remaining: string | null }) {
  const navigate = useNavigate();
  // Compared with null and not by truth, since null is the one value that means the plan is off.
  const isActive = remaining !== null;
  return (
    <section className={`raised account-plan is-${plan}`} aria-label={PLAN_LABELS[plan]}>
      <h4>{PLAN_LABELS[plan]}</h4>
      <p className={isActive ? "account-plan-active" : "muted"}>
        {isActive ? `Активна · Осталось: ${remaining}` : "Не активна"}
      </p>
      <p className="caption tabular">{priceLineOf(plan)}</p>
      <button type="button" className="btn-ghost" onClick={() => void navigate("/store")}>
        {isActive ? "Продлить" : "Оформить"}
      </button>
    </section>
  );
}

function Balances() {
  const coins = useAuth((auth) => auth.user?.coinsBalance);
  // A zero counts as unknown while the reading loads or has failed, and shows as a dash. Once the
  // load succeeds, a zero is real and is written out. A total already known, say 12, stays visible
  // through a later reload or error.
  const total = useStore(useAccountSettings().payments, ({ value, loading, error }) =>
    value.total === 0 && (loading || error) ? "—" : formatAmount(value.total),
  );
  return (
    <div className="account-fields">
      <section className="panel account-tile">
        <p className="caption">Текущий баланс</p>
        <p className="account-tile-value">{formatCoins(coins)}</p>
        <p className="caption">Доступно для покупок и донатов.</p>
      </section>
      <section className="panel account-tile">
        <p className="caption">Операций в истории</p>
        <p className="account-tile-value">{total}</p>
        <p className="caption">Показываем последние транзакции по аккаунту.</p>
      </section>
    </div>
  );
}

function HistoryCard() {
  // Money that arrives brings a line of its own.
  const walletBalance = useAuth((auth) => auth.user?.walletBalance);
  // The balance goes in as a second argument so that a change to it brings a new reading. What
  // remains in state after value and load are taken out, such as loading and error, is spread onto
  // ListState.
  const { value, load, ...state } = useShownReading(useAccountSettings().payments, walletBalance);
  // The total covers the whole history, but the reading asks for at most 10 items: an account with
  // 37 payments gets 10 rows and a caption of 37.
  const { items, total } = value;
  return (
    <SettingsCard title="История платежей" note="Последние операции по кошельку.">
      <ListState
        {...state}
        loadingLabel="Загружаем историю..."
        onRetry={() => void load()}
        isEmpty={items.length === 0}
        empty="Платежей пока нет."
      >
        <ul className="account-payments">
          {items.map((payment) => (
            <Payment key={payment.id} {...payment} />
          ))}
        </ul>
        <p className="caption">Всего операций: {formatAmount(total)}</p>
      </ListState>
    </SettingsCard>
  );
}

/**
 * A payment without paidAt is dated by its creation. The raw status goes into the class name,
 * while the label falls back to the pending text for a status it doesn't know.
 */
function Payment({ orderId, amount, status, paidAt, createdAt }: PaymentRecord) {
  return (
    <li className="row">
      <span className="row-text">
        <span className="row-title">Заказ {orderId}</span>
        <span className="caption tabular">{formatExactTime(paidAt ?? createdAt)}</span>
      </span>
      <span className="account-payment-end tabular">
        <b>{formatRoubles(amount)}</b>
        <span className={`account-payment-status is-${status}`}>
          {getPaymentStatusLabel(status)}
        </span>
      </span>
    </li>
  );
}
