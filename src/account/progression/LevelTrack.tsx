import type { CSSProperties } from "react";
import type { ProgressionSnapshot } from "../../core/records";

type Level = ProgressionSnapshot["levels"][number];

const NEAR = 7;

interface Props {
  levels: readonly Level[];
  /** Of the whole track, 0 to 100. */
  percent: number;
}

/** All levels in a line. The one under the pointer tells its number and its reward. */
export function LevelTrack({ levels, percent }: Props) {
  const currentIndex = levels.findIndex(({ current }) => current);
  return (
    <div className="account-track">
      <div className="progress" style={{ "--progress": percent / 100 } as CSSProperties} />
      <ol>
        {levels.map((level, index) => (
          <Node
            key={level.level}
            level={level}
            isNear={Math.abs(index - currentIndex) < NEAR}
            place={index / Math.max(1, levels.length - 1)}
          />
        ))}
      </ol>
    </div>
  );
}

interface NodeProps {
  level: Level;
  /** So close to the current level that their numbers could touch. */
  isNear: boolean;
  /** From 0 at the beginning to 1 at the end: it keeps the tip inside the card. */
  place: number;
}

function Node({ level: node, isNear, place }: NodeProps) {
  const { level, current, unlocked, rewardLabel, rewardDescription } = node;
  const marks = [
    "account-node",
    current ? "is-current" : unlocked && "is-unlocked",
    level % 10 === 0 && "is-milestone",
    isNear && "is-near",
  ];
  return (
    <li
      className={marks.filter(Boolean).join(" ")}
      title={`Уровень ${level}: ${rewardDescription}`}
      style={{ "--place": place } as CSSProperties}
    >
      <span className="account-node-dot" aria-hidden />
      <span className="account-node-level">{level}</span>
      <span className="account-node-tip">{rewardLabel}</span>
    </li>
  );
}
