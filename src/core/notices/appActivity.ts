import { isWithin } from "../clock";
import { askShell, desktopShell } from "../desktopShell";
import type { DesktopWindowState } from "../desktopShell";
import { subscribeSharedInterval } from "../sharedIntervals";

const POLL_MS = 3000;
/** No poll is needed when the shell itself has reported within this time. */
const FRESH_MS = 2400;

export interface AppActivity {
  /** Whether the user is looking at the client. */
  isAppActive: () => boolean;
  /** Follows the window of the desktop shell until the result is called. In a browser it does nothing. */
  track: (onReport: () => void) => () => void;
}

export function createAppActivity(): AppActivity {
  // In the desktop shell the page may report focus although its window is hidden or minimized.
  let windowShown = true;

  function track(onReport: () => void): () => void {
    const shell = desktopShell();
    const pushes = typeof shell?.onWindowState === "function";
    let reportedAt = 0;
    let asking = false;
    let ended = false;

    function apply(report: DesktopWindowState | null | undefined): void {
      if (ended || typeof report !== "object" || report === null) return;
      windowShown = report.visible !== false && report.focused !== false && !report.minimized;
      reportedAt = Date.now();
      onReport();
    }

    async function poll(): Promise<void> {
      if (asking || (pushes && isWithin(FRESH_MS, reportedAt, Date.now()))) return;
      asking = true;
      apply(await askShell((bridge) => bridge.getWindowState?.()));
      asking = false;
    }

    const endPushes = shell?.onWindowState?.(apply);
    const endPolls = shell?.getWindowState
      ? subscribeSharedInterval("notifications:window-state", () => void poll(), POLL_MS, {
          immediate: true,
        })
      : undefined;
    return () => {
      ended = true;
      endPushes?.();
      endPolls?.();
    };
  }

  return {
    isAppActive: () => !document.hidden && document.hasFocus() && windowShown,
    track,
  };
}
