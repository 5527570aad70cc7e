/*
 * Reads the user's progression once shown and lists its achievements as cards, earned and locked
 * alike. The component keeps one reading for its whole life; ListState gets that reading's state
 * and decides between the waiting, failed, empty and filled view, while each Card draws a single
 * achievement from its own fields.
 */
import { Check, Lock, Trophy } from "lucide-react";
import { useState } from "react";
import { getMyProgression } from "../../core/api/account";
import { formatAmount } from "../../core/amounts";
import { createReading } from "../../core/api/reading";
import { formatDate } from "../../core/dates";
import { listOf } from "../../core/recordFields";
import type { ProgressionSnapshot } from "../../core/records";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import "./achievements.css";

/**
 * Taken from the snapshot's list, so a change to that record reaches the card's props by itself.
 */
type Achievement = ProgressionSnapshot["achievements"][number];

/** What the account was awarded, and what there is to earn. */
export function AchievementsSection() {
  // Made inside useState's initializer so that it happens once per mount. Called directly in the
  // body, it would give each render a new reading and lose what was loaded.
  const [reading] = useState(() =>
    createReading<readonly Achievement[]>({
      initial: [],
      // A missing reply passes undefined to listOf instead of throwing on the field.
      read: async () => listOf((await getMyProgression())?.achievements),
      failure: "Не удалось загрузить достижения.",
    }),
  );
  // Whatever remains besides the value and load is handed to ListState as it stands, so the names
  // in the reading's state must fit its props.
  const { value: achievements, load, ...state } = useShownReading(reading);
  return (
    <>
      <section className="panel settings-card">
        <SettingsHeading
          level={3}
          eyebrow="Достижения аккаунта"
          title="Реальные награды пользователя"
          note="Достижения выдают опыт и фиксируют особые статусы аккаунта."
          aside={<Trophy aria-hidden size={32} strokeWidth={1.5} className="account-trophy" />}
        />
      </section>
      <ListState
        {...state}
        loadingLabel="Загрузка достижений..."
        onRetry={() => void load()}
        isEmpty={achievements.length === 0}
        empty="У пользователя пока нет доступных достижений."
      >
        <ul className="account-achievements">
          {achievements.map((achievement) => (
            <Card key={achievement.key} achievement={achievement} />
          ))}
        </ul>
      </ListState>
    </>
  );
}

/**
 * The date needs both unlocked and a text from formatDate. A locked achievement with an awardedAt
 * still reads "Ещё не получено", and so does an unlocked one whose date formats to nothing.
 */
function Card({ achievement }: { achievement: Achievement }) {
  const { title, description, xpReward, unlocked, awardedAt, accent } = achievement;
  const Icon = unlocked ? Check : Lock;
  return (
    <li className={`panel account-achievement ${unlocked ? "" : "is-locked"}`}>
      <span className="tile account-achievement-icon" style={{ background: accent }}>
        <Icon aria-hidden size={20} strokeWidth={1.75} />
      </span>
      <div className="grow">
        <h3>{title}</h3>
        <p className="muted">{description}</p>
        <p className="account-achievement-end tabular">
          <b>+{formatAmount(xpReward)} XP</b>
          <span className="muted">{(unlocked && formatDate(awardedAt)) || "Ещё не получено"}</span>
        </p>
      </div>
    </li>
  );
}
