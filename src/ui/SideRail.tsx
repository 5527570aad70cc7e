import type { ReactNode } from "react";
import { useCompactRail } from "./useCompactRail";
import { COMPACT_RAIL_LAYOUT, useMediaQuery } from "./useMediaQuery";
import "./SideRail.css";

const COLLAPSE_DELAY_MS = 220;

export interface SideRailState {
  /** It is a rail in this window, whether open or not. */
  readonly isRail: boolean;
  readonly isFolded: boolean;
  readonly isPinned: boolean;
  readonly togglePinned: () => void;
}

interface Props {
  className: string;
  /** While a menu of it is open, for example. */
  isHeldOpen?: boolean;
  children: ReactNode | ((state: SideRailState) => ReactNode);
}

/**
 * A column beside a page's middle. It fills its host and draws no frame. In windows of middle width it is
 * a narrow rail, which opens over the page; its class is then "is-folded" or "is-open".
 */
export function SideRail({ className, isHeldOpen = false, children }: Props) {
  const isRail = useMediaQuery(COMPACT_RAIL_LAYOUT);
  const rail = useCompactRail<HTMLDivElement>(isRail, { collapseDelay: COLLAPSE_DELAY_MS });
  const isFolded = isRail && !rail.railExpanded && !isHeldOpen;
  const state = isFolded ? "is-folded" : "is-open";
  return (
    <div
      ref={rail.rootRef}
      className={`side-rail ${className} ${isRail ? `is-rail ${state}` : ""}`}
      onMouseEnter={() => rail.handleMouseEnter()}
      onMouseLeave={() => rail.handleMouseLeave()}
      onFocusCapture={() => rail.handleFocusCapture()}
      onBlurCapture={(event) => rail.handleBlurCapture(event)}
    >
      <div className="side-rail-column">
        {typeof children === "function"
          ? children({
              isRail,
              isFolded,
              isPinned: rail.railPinned,
              togglePinned: () => rail.togglePinned(),
            })
          : children}
      </div>
    </div>
  );
}
