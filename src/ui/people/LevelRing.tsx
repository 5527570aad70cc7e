/*
 * Draws a level inside a round gauge and gives screen readers the label in place of both. The
 * filled circle counts its outline as 100 units, so one percent is one unit.
 */
import type { CSSProperties } from "react";
import { clamp } from "../../core/clamp";
import "./LevelRing.css";

interface Props {
  level: number;
  /** 0 to 100. */
  percent: number;
  /** Names it, with the level. */
  label: string;
  className?: string;
}

/** A person's level inside a gauge. */
export function LevelRing({ level, percent, label, className = "" }: Props) {
  // 130 becomes 100 and -5 becomes 0. The cast lets a custom property into CSSProperties.
  const progress = { "--experience-progress": clamp(percent, 0, 100) } as CSSProperties;
  return (
    <span className={`level-ring ${className}`} style={progress}>
      <svg viewBox="0 0 40 40" aria-hidden>
        <circle cx="20" cy="20" r="18" />
        {percent > 0 && (
          <circle className="level-ring-done" cx="20" cy="20" r="18" pathLength="100" />
        )}
      </svg>
      <span className="level-ring-number" aria-hidden>
        {level}
      </span>
      <span className="sr-only">{label}</span>
    </span>
  );
}
