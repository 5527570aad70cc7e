import { useEffect, useEffectEvent, useRef } from "react";
import type { FocusEvent, MouseEvent, ReactNode } from "react";
import { useCompactRail } from "./useCompactRail";
import { COMPACT_RAIL_LAYOUT, useMediaQuery } from "./useMediaQuery";
import { useOwnStep } from "./useOwnStep";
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
  const isFinger = useRef(false);

  /** Only the keyboard holds the rail open. What a press has focused may be a button that a dialog has come back to. */
  function onFocus({ target }: FocusEvent): void {
    if (target.matches(":focus-visible")) rail.handleFocusCapture();
    else rail.scheduleCollapse();
  }

  // Not every way is a link: a first dialog with somebody is made before it opens.
  const giveWay = useEffectEvent(() => {
    if (isFinger.current) rail.collapseRail({ force: true });
  });
  const ownStep = useOwnStep();
  useEffect(() => giveWay(), [ownStep]);

  /**
   * A finger opens the rail beside its entries, and closes it with the way that it chooses. In between the
   * rail is pinned: the browser's made-up pointer may leave it at any moment.
   */
  function onClick({ target }: MouseEvent): void {
    const control = isFinger.current && (target as Element).closest("a, button, input, .side-rail");
    if (!control) return;
    if (control.matches("a")) rail.collapseRail({ force: true });
    else if (control.matches(".side-rail")) rail.setPinned(true);
  }

  return (
    // What is pressed are the entries inside.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      ref={rail.rootRef}
      className={`side-rail ${className} ${isRail ? `is-rail ${state}` : ""}`}
      onPointerOver={({ pointerType }) => (isFinger.current = pointerType === "touch")}
      // Not the entering: a page also comes up under a mouse that rests.
      onPointerMove={({ pointerType }) => {
        if (pointerType !== "touch") rail.handleMouseEnter();
      }}
      onMouseLeave={() => rail.handleMouseLeave()}
      onFocusCapture={onFocus}
      onBlurCapture={(event) => rail.handleBlurCapture(event)}
      // Only after the press has acted: a list that empties with the fold takes the pressed link along.
      onClick={onClick}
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
