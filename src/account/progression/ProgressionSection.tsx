/*
 * Loads the user's progression and divides it into an overview, the line of levels and the shop.
 * The stores come from progressionOf, found through the session, so the shop works on the same
 * pair that this section reads from. The summary decides whether there is anything to show;
 * Overview and Levels both draw their progress from it through trackPercent and therefore agree.
 */
import { Coins, Mic, Star } from "lucide-react";
import { useContext } from "react";
import { formatAmount } from "../../core/amounts";
import { clamp } from "../../core/clamp";
import { listOf } from "../../core/recordFields";
import type { ProgressionSnapshot } from "../../core/records";
import { AuthContext } from "../../core/session/AuthProvider";
import { LevelRing } from "../../ui/people/LevelRing";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import { LevelTrack } from "./LevelTrack";
import { ProfileShop } from "./ProfileShop";
import { progressionOf } from "./profileSets";
import { spotlightLevels } from "./spotlightLevels";
import "./levels.css";

/** Levels with their rewards, and the sets for the own profile. */
export function ProgressionSection() {
  // The whole session store is needed here, not a value selected from it, hence the context
  // itself. The section must stand inside its provider: the "!" only quiets the type check.
  const { progression, sets } = progressionOf(useContext(AuthContext)!);
  const { value, loading, error, load } = useShownReading(progression);
  // May be missing even in a loaded snapshot, and then the section counts as empty. The check is
  // repeated around the children because JSX evaluates them before ListState can choose not to
  // show them.
  const summary = value?.summary;
  return (
    <ListState
      loading={loading}
      loadingLabel="Загрузка прогрессии..."
      error={error}
      onRetry={() => void load()}
      isEmpty={!summary}
      empty="Прогрессия недоступна."
    >
      {summary && (
        <>
          <Overview {...summary} />
          <Levels levels={listOf(value.levels)} {...summary} />
          <ProfileShop progression={value} sets={sets} />
        </>
      )}
    </ListState>
  );
}

/**
 * The snapshot allows for no summary; the parts below are rendered only when there is one.
 */
type Summary = NonNullable<ProgressionSnapshot["summary"]>;
type Level = ProgressionSnapshot["levels"][number];

/**
 * The ring fills by the way along the whole track, not by the way to the next level. That distance
 * stands in the caption, and a requirement of 0 for the next level is what marks the last one.
 */
function Overview(summary: Summary) {
  const { experienceLevel: level, experiencePoints, coinsBalance } = summary;
  return (
    <section className="panel settings-card account-overview">
      <div className="grid gap-16">
        <SettingsHeading
          level={3}
          eyebrow="Прогресс аккаунта"
          title="Уровни и магазин"
          note="Линейка уровней, награды за XP, COINS и магазин косметики профиля."
        />
        <ul className="account-facts">
          <li>
            <Star aria-hidden size={18} strokeWidth={1.75} />
            Уровень {level}
          </li>
          <li>
            <Coins aria-hidden size={18} strokeWidth={1.75} />
            {formatAmount(coinsBalance)} COINS
          </li>
          <li>
            <Mic aria-hidden size={18} strokeWidth={1.75} />1 минута в голосе = 10 XP
          </li>
        </ul>
      </div>
      <div className="account-overview-level">
        <LevelRing level={level} percent={trackPercent(summary)} label={`Уровень ${level}`} />
        <b className="tabular">{formatAmount(experiencePoints)} XP</b>
        <p className="caption">
          {summary.experienceRequiredForNextLevel > 0
            ? `До следующего уровня: ${formatAmount(summary.experienceToNextLevel)} XP`
            : "Максимальный уровень достигнут"}
        </p>
      </div>
    </section>
  );
}

/**
 * Takes the list apart from the summary's fields, which are spread into the props, and gathers
 * those again for trackPercent. The spotlight picks a few levels around the current one; an
 * unlocked one says so in place of its threshold.
 */
function Levels({ levels, ...summary }: Summary & { levels: readonly Level[] }) {
  return (
    <SettingsCard
      title="Линейка уровней"
      note="Наведите на уровень, чтобы посмотреть награду. Шкала рассчитана до 100 уровня и 100000 XP."
    >
      <LevelTrack levels={levels} percent={trackPercent(summary)} />
      <ul className="account-spotlight">
        {spotlightLevels(levels, summary.experienceLevel).map((one) => (
          <li key={one.level} className={`raised ${one.current ? "is-current" : ""}`}>
            <p className="caption">Уровень {one.level}</p>
            <b>{one.rewardLabel}</b>
            <p className="caption tabular">
              {one.unlocked ? "Награда уже открыта" : `${formatAmount(one.thresholdXp)} XP`}
            </p>
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}

/** Of all levels together. */
function trackPercent({ experienceTrackProgress }: Summary): number {
  // Turns a share into whole percent: 0.374 gives 37, 1.2 gives 120 and is held at 100, a negative
  // share ends at 0. A missing value or NaN counts as 0, which keeps NaN out of the ring and the
  // track's style.
  return clamp(Math.round((experienceTrackProgress || 0) * 100), 0, 100);
}
