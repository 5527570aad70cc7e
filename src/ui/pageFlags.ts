import { desktopShell } from "../core/desktopShell";
import { applyTheme, THEME_CHANGED_EVENT } from "./theme";
import { applyChatAppearanceToBody, CHAT_APPEARANCE_EVENT } from "./chatAppearance";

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
  return listen([THEME_CHANGED_EVENT, CHAT_APPEARANCE_EVENT], apply);
}

export function followViewport(isPhone: boolean): () => void {
  const apply = () => {
    document.body.dataset.mobile = String(isPhone);
    // What 100vh promises is partly covered by a phone's browser bars.
    document.documentElement.style.setProperty("--viewport-height", `${window.innerHeight}px`);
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
