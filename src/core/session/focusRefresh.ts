/*
 * Listens for both focus and visibilitychange, since either may mark a return, and lets one shared
 * limit merge them into a single load.
 */
import { atMostEvery } from "./atMostEvery";

/** Loads the user again when somebody comes back to the page. */
export function createFocusRefresh(refreshUser: () => Promise<void>): () => () => void {
  // Made once, outside the start function, so stopping and starting again does not reset the 15
  // seconds.
  const isDue = atMostEvery(15_000);
  const refresh = () => {
    if (isDue()) {
      void refreshUser();
    }
  };
  const refreshWhenVisible = () => {
    if (document.visibilityState === "visible") {
      refresh();
    }
  };
  return () => {
    window.addEventListener("focus", refresh);
    document.addEventListener("visibilitychange", refreshWhenVisible);
    return () => {
      window.removeEventListener("focus", refresh);
      document.removeEventListener("visibilitychange", refreshWhenVisible);
    };
  };
}
