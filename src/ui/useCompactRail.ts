import { useCallback, useEffect, useRef, useState } from "react";
import type { FocusEvent, RefObject } from "react";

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

  useEffect(() => {
    if (!railPinned) {
      return undefined;
    }
    const unpin = (): void => setBoth(false);
    const unpinOutside = (event: Event): void => {
      if (!rootRef.current?.contains(event.target as Node)) {
        unpin();
      }
    };
    const unpinOnEscape = (event: KeyboardEvent): void => {
      if (event.key === "Escape" && !event.defaultPrevented) {
        unpin();
      }
    };
    document.addEventListener("mousedown", unpinOutside);
    document.addEventListener("touchstart", unpinOutside, { passive: true });
    document.addEventListener("keydown", unpinOnEscape);
    return () => {
      document.removeEventListener("mousedown", unpinOutside);
      document.removeEventListener("touchstart", unpinOutside);
      document.removeEventListener("keydown", unpinOnEscape);
    };
  }, [railPinned, setBoth]);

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
      pendingCollapse.current = window.setTimeout(() => setRailExpanded(false), collapseDelay);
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
