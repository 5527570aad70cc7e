import { isWithin } from "../clock";
import { askShell, desktopShell } from "../desktopShell";
import type { DesktopWindowState } from "../desktopShell";
import { subscribeSharedInterval } from "../sharedIntervals";
import { windowEvent } from "../windowEvent";

const POLL_MS = 3000;
/** No poll is needed when the shell itself has reported within this time. */
const FRESH_MS = 2400;

/** Whether the user is looking at the client. */
export interface AppActivity {
  isActive: () => boolean;
  /** Calls back whenever he may have come back, until the result is called. */
  onReturn: (listener: () => void) => () => void;
}

/** In the desktop shell the page may keep the focus although its window is hidden or minimized. */
let isWindowShown = true;
const [tellWindowShown, onWindowShown] = windowEvent("app:window-shown");

export const appActivity: AppActivity = {
  isActive: () => !document.hidden && document.hasFocus() && isWindowShown,
  onReturn(listener) {
    window.addEventListener("focus", listener);
    document.addEventListener("visibilitychange", listener);
    const endHearing = onWindowShown(listener);
    return () => {
      window.removeEventListener("focus", listener);
      document.removeEventListener("visibilitychange", listener);
      endHearing();
    };
  },
};

/** Follows the window of the desktop shell until the result is called. In a browser it does nothing. */
export function followWindow(): () => void {
  const shell = desktopShell();
  const pushes = typeof shell?.onWindowState === "function";
  let reportedAt = 0;
  let asking = false;
  let ended = false;

  function apply(report: DesktopWindowState | null | undefined): void {
    if (ended || typeof report !== "object" || report === null) return;
    const wasShown = isWindowShown;
    isWindowShown = report.visible !== false && report.focused !== false && !report.minimized;
    reportedAt = Date.now();
    if (isWindowShown && !wasShown) tellWindowShown();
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
    isWindowShown = true;
    endPushes?.();
    endPolls?.();
  };
}
