/*
 * Shows the coin balance of the signed-in user, and level and experience from useOwnExperience, as
 * three tiles and a panel with a ring and a bar. The figures are shown as they come; only the
 * bar's share is worked out here.
 */
import type { CSSProperties } from "react";
import { formatAmount } from "../../core/amounts";
import { useAuth } from "../../core/session/AuthProvider";
import { LevelRing } from "../../ui/people/LevelRing";
import { useOwnExperience } from "../ownExperience";

/** Coins and experience at a glance. */
export function AccountSummary() {
  // Undefined while there is no user, and handed to formatAmount like that.
  const coins = useAuth((auth) => auth.user?.coinsBalance);
  // The ring takes percent as it is, the bar a fraction: 40 becomes 0.4 in --progress. The cast
  // there is needed because CSSProperties doesn't know custom properties.
  const { level, percent, points, inLevel, required, toNext } = useOwnExperience();
  return (
    <div className="account-summary">
      <Tile title="Баланс Coins" value={formatAmount(coins)} note="Доступные Coins аккаунта." />
      <Tile
        title="Уровень"
        value={level}
        note="XP начисляется за голосовые разговоры и достижения."
      />
      <Tile title="XP" value={points} note={`До следующего уровня: ${toNext}`} />
      <div className="raised account-level">
        <LevelRing level={level} percent={percent} label={`Level ${level}`} />
        <div className="grow">
          <p className="caption">Level &amp; XP</p>
          <p className="account-level-points">{points} XP</p>
        </div>
        <p className="caption tabular">
          {inLevel} / {required}
          <br />
          До следующего уровня: {toNext}
        </p>
        <div className="progress" style={{ "--progress": percent / 100 } as CSSProperties} />
      </div>
    </div>
  );
}

function Tile({ title, value, note }: { title: string; value: string | number; note: string }) {
  return (
    <div className="raised account-tile">
      <p className="caption">{title}</p>
      <p className="account-tile-value">{value}</p>
      <p className="caption">{note}</p>
    </div>
  );
}
