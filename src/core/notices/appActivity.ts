import { askShell, desktopShell } from "../desktopShell";
import type { DesktopWindowState } from "../desktopShell";
import { subscribeSharedInterval } from "../sharedIntervals";

const POLL_MS = 3000;
/** A pushed report younger than this makes a poll needless. */
const FRESH_MS = 2400;

export interface AppActivity {
  /** Whether the user is looking at the client. */
  isAppActive: () => boolean;
  /** Follows the shell's window; in a browser there is nothing to follow. Gives the way to end it. */
  track: (onReport: () => void) => () => void;
}

export function createAppActivity(): AppActivity {
  // A shell's page may keep its focus in a window that is hidden or minimized.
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
      if (asking || (pushes && Date.now() - reportedAt < FRESH_MS)) return;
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
