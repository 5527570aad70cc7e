import { useCallback, useSyncExternalStore } from "react";
import { matchesMedia } from "./matchesMedia";

export const PHONE_LAYOUT = "(max-width: 720px)";
/** Where side columns show as narrow rails. */
export const COMPACT_RAIL_LAYOUT = "(max-width: 1180px) and (min-width: 721px)";

/** Whether the media query matches; the view that asks follows every change. */
export function useMediaQuery(query: string): boolean {
  const follow = useCallback(
    (onChange: () => void) => {
      const list = window.matchMedia?.(query);
      list?.addEventListener("change", onChange);
      return () => list?.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(follow, () => matchesMedia(query));
}
