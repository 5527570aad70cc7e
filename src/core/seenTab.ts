import { desktopShell } from "./desktopShell";

/**
 * Browsers put off the sound of a tab that begins out of sight until it is seen, and say nothing of it. Until then it
 * must take no turn from a tab that is heard.
 */
let wasSeen = false;

export const isTabSeen = (): boolean => wasSeen;

export const untilTabSeen = new Promise<void>((resolve) => {
  function look(): void {
    // A shell that starts without showing its window is heard all the same.
    if (document.hidden && !desktopShell()) return;
    wasSeen = true;
    document.removeEventListener("visibilitychange", look);
    resolve();
  }
  document.addEventListener("visibilitychange", look);
  look();
});
