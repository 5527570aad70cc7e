import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";

/**
 * Every panel begins at its top. Where the navigation stands above it, the panel also comes into view:
 * else a press on an entry would seem to do nothing. `place` changes with whatever leads somewhere.
 */
export function useShownPanel(place: string, isLedTo: boolean) {
  const frameRef = useRef<HTMLDivElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  const lastPlace = useRef(place);

  // A page that nobody was led into shows from its own top. Its frame takes its sizes after the page has.
  const showFirst = useEffectEvent(() => isLedTo && showFromTop(panelRef.current));
  useEffect(() => void showFirst(), []);

  useLayoutEffect(() => {
    // In a row the entry may lie beyond the edge.
    const row = frameRef.current?.querySelector(".is-row > .settings-side");
    const entry = row?.querySelector("[aria-current]");
    entry?.scrollIntoView?.({ block: "nearest", inline: "center" });
    if (lastPlace.current !== place) {
      lastPlace.current = place;
      showFromTop(panelRef.current);
    }
  }, [place]);

  return { frameRef, panelRef, showPanel: () => showFromTop(panelRef.current) };
}

function showFromTop(panel: HTMLElement | null): void {
  if (!panel) return;
  panel.scrollTop = 0;
  // While the navigation has the screen to itself, the panel will begin where the frame does.
  const start = panel.getClientRects().length > 0 ? panel : panel.parentElement!;
  const { top } = start.getBoundingClientRect();
  const margin = Number.parseFloat(getComputedStyle(start).scrollMarginTop);
  if (top < margin || top > window.innerHeight / 2) {
    start.scrollIntoView({ block: "start" });
  }
}
