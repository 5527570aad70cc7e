import { desktopShell } from "../core/desktopShell";
import { applyTheme, THEME_CHANGED_EVENT, uiTheme } from "./theme";
import { applyChatAppearanceToBody, CHAT_APPEARANCE_EVENT } from "./chatAppearance";
import { isTextField } from "./isTextField";

/** No bar of a browser is as high, and no keyboard as low. */
const LEAST_KEYBOARD_HEIGHT = 150;

// The stylesheet keys on what stands on the page's body. What was written last stays.

/** The stored theme, and whether a title bar of our own stands on top. */
export function applyAuthShellState(): void {
  applyTheme();
  document.body.dataset.desktop = String(Boolean(desktopShell()?.isDesktop));
}

// These write at once, and again after each change until the returned function is called.

export function followAppearance(): () => void {
  const apply = () => {
    applyAuthShellState();
    applyChatAppearanceToBody();
  };
  apply();
  const ends = [
    listen([THEME_CHANGED_EVENT, CHAT_APPEARANCE_EVENT], apply),
    // Chosen in another tab.
    uiTheme.follow(apply),
  ];
  return () => ends.forEach((end) => end());
}

export function followViewport(isPhone: boolean): () => void {
  let before = { width: 0, height: 0 };
  /** The window's height when the keyboard came, until it has gone. */
  let lowered: number | null = null;
  const apply = () => {
    const { innerWidth: width, innerHeight: height } = window;
    // On some phones the keyboard makes the window itself lower, by much at once, and stays while buttons are
    // pressed. A window that is lower for another reason, such as an app beside this one, keeps its bar.
    if (width !== before.width || height - (lowered ?? height) >= LEAST_KEYBOARD_HEIGHT) {
      lowered = null;
    } else if (before.height - height >= LEAST_KEYBOARD_HEIGHT) {
      lowered ??= isTextField(document.activeElement) ? height : null;
    }
    before = { width, height };
    document.body.dataset.mobile = String(isPhone);
    document.body.dataset.keyboard = String(isPhone && lowered !== null);
    // What 100vh promises is partly covered by a phone's browser bars.
    document.documentElement.style.setProperty("--viewport-height", `${height}px`);
  };
  apply();
  return listen(["resize", "orientationchange"], apply);
}

function listen(events: readonly string[], listener: () => void): () => void {
  for (const event of events) window.addEventListener(event, listener);
  return () => {
    for (const event of events) window.removeEventListener(event, listener);
  };
}
