import { useCallback, useEffect, useRef, useState } from "react";
import type { FocusEvent, RefObject } from "react";
import { useEscape, usePressOutside } from "./overlay";

export interface CompactRail<E extends HTMLElement> {
  /** The element that is the rail. */
  rootRef: RefObject<E | null>;
  railExpanded: boolean;
  railPinned: boolean;
  expandRail(): void;
  collapseRail(options?: { force?: boolean }): void;
  scheduleCollapse(): void;
  setPinned(pinned: boolean): void;
  togglePinned(): void;
  handleMouseEnter(): void;
  handleMouseLeave(): void;
  handleFocusCapture(): void;
  handleBlurCapture(event: FocusEvent): void;
}

/**
 * A side column that shows as a narrow rail while the window is compact, and opens under the pointer,
 * under the focus, or for as long as it is pinned.
 */
export function useCompactRail<E extends HTMLElement = HTMLElement>(
  isCompact: boolean,
  { collapseDelay = 180 }: { collapseDelay?: number } = {},
): CompactRail<E> {
  const rootRef = useRef<E>(null);
  const pendingCollapse = useRef<number>(undefined);
  const [railExpanded, setRailExpanded] = useState(false);
  const [railPinned, setRailPinned] = useState(false);

  const setBoth = useCallback((open: boolean) => {
    window.clearTimeout(pendingCollapse.current);
    setRailPinned(open);
    setRailExpanded(open);
  }, []);

  // Runs when compact mode ends and when the rail goes away.
  useEffect(() => (isCompact ? () => setBoth(false) : undefined), [isCompact, setBoth]);

  const unpin = (): void => setBoth(false);
  useEscape(railPinned, unpin);
  usePressOutside(rootRef, railPinned, unpin);

  function expandRail(): void {
    if (isCompact) {
      window.clearTimeout(pendingCollapse.current);
      setRailExpanded(true);
    }
  }

  function collapseRail({ force = false }: { force?: boolean } = {}): void {
    window.clearTimeout(pendingCollapse.current);
    if (force) {
      setBoth(false);
    } else if (!railPinned) {
      setRailExpanded(false);
    }
  }

  function scheduleCollapse(): void {
    if (isCompact && !railPinned) {
      window.clearTimeout(pendingCollapse.current);
      pendingCollapse.current = window.setTimeout(() => {
        // The browser's word: of a pointer that leaves with a menu or a dialog nobody hears.
        if (rootRef.current?.matches(":hover")) return;
        // With the fold may go what was pressed, and its answer would lead nowhere.
        if (rootRef.current?.querySelector("[aria-busy='true']")) scheduleCollapse();
        else if (!holdsFocus(rootRef.current)) setRailExpanded(false);
      }, collapseDelay);
    }
  }

  const setPinned = (pinned: boolean): void => setBoth(isCompact && pinned);

  return {
    rootRef,
    railExpanded,
    railPinned,
    expandRail,
    collapseRail,
    scheduleCollapse,
    setPinned,
    togglePinned: () => setPinned(!railPinned),
    handleMouseEnter: expandRail,
    handleMouseLeave: scheduleCollapse,
    handleFocusCapture: expandRail,
    handleBlurCapture(event) {
      if (!rootRef.current?.contains(event.relatedTarget)) {
        scheduleCollapse();
      }
    },
  };
}

/** Somebody writes there or goes through it by keyboard. What he has only pressed keeps the focus too. */
function holdsFocus(rail: HTMLElement | null): boolean {
  const focused = document.activeElement;
  return rail?.contains(focused) === true && focused!.matches("input, :focus-visible");
}
