/*
 * Draws one button for each month count in SUBSCRIPTION_PERIOD_OPTIONS and marks the one that
 * equals the period it was given. It holds no choice of its own: a press calls onChoose, and the
 * mark moves once the parent hands the new period back.
 */
import { wheelSideways } from "../ui/wheelSideways";
import { SUBSCRIPTION_PERIOD_OPTIONS } from "./plans";
import type { Period } from "./plans";

interface Props {
  period: Period;
  onChoose: (period: Period) => void;
}

export function PeriodChooser({ period, onChoose }: Props) {
  return (
    <section className="store-periods" aria-label="Период подписки">
      <div>
        <h2 className="section-title">Период подписки</h2>
        <p className="caption">Доступные периоды: 1 / 3 / 12 месяцев.</p>
      </div>
      <div ref={wheelSideways} className="tabs">
        {SUBSCRIPTION_PERIOD_OPTIONS.map((option) => (
          <button
            key={option}
            type="button"
            className={`tab ${option === period ? "is-active" : ""}`}
            aria-pressed={option === period}
            onClick={() => onChoose(option)}
          >
            {option} мес.
          </button>
        ))}
      </div>
    </section>
  );
}
