import { desktopShell } from "../core/desktopShell";
import { applyTheme, onThemeChanged, uiTheme } from "./theme";
import { applyChatAppearanceToBody, onChatAppearanceChanged } from "./chatAppearance";
import { isTextField } from "./isTextField";
import { matchesMedia } from "./matchesMedia";
import { PHONE_LAYOUT } from "./useMediaQuery";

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
    onThemeChanged(apply),
    onChatAppearanceChanged(apply),
    // Chosen in another tab.
    uiTheme.follow(apply),
  ];
  return () => ends.forEach((end) => end());
}

/**
 * Tells the stylesheet how much of the window can be seen. What grows takes its limit from
 * `--visible-height`, which a keyboard makes smaller, and never from `vh`, which it doesn't touch:
 *
 *     max-height: min(240px, calc(var(--visible-height) * 0.35));
 *
 * While a keyboard is there, `body[data-keyboard="true"]` holds, and the bars of the frame are away.
 */
export function followViewport(): () => void {
  let before = { width: 0, height: 0 };
  /** The height without a keyboard, and the least that one has left, until it has gone. */
  let whole = 0;
  let lowered: number | null = null;
  const apply = () => {
    const { innerWidth: width, innerHeight } = window;
    const { top, height } = visiblePart();
    // The keyboard comes while a field has the focus, perhaps in steps, takes much, and stays while buttons
    // are pressed. A window that is lower for another reason, such as an app beside this one, keeps its bar.
    const isWritten = isTextField(document.activeElement);
    if (width !== before.width || height - (lowered ?? height) >= LEAST_KEYBOARD_HEIGHT) {
      // A phone that was turned is as high as it was wide, and its keyboard may have stayed.
      whole = lowered !== null && width !== before.width ? before.width : height;
      lowered = null;
    }
    if (lowered !== null || (isWritten && whole - height >= LEAST_KEYBOARD_HEIGHT)) {
      lowered = Math.min(lowered ?? height, height);
    } else {
      whole = isWritten ? Math.max(whole, height) : height;
    }
    const hasRoomChanged = height < before.height || width !== before.width;
    before = { width, height };
    const isPhone = matchesMedia(PHONE_LAYOUT);
    const isTouched = isPhone || matchesMedia("(pointer: coarse)");
    document.body.dataset.mobile = String(isPhone);
    document.body.dataset.keyboard = String(isTouched && lowered !== null);
    const { style } = document.documentElement;
    // What 100vh promises is partly covered by a phone's browser bars.
    style.setProperty("--viewport-height", `${innerHeight}px`);
    style.setProperty("--visible-height", `${height}px`);
    style.setProperty("--visible-top", `${top}px`);
    // A page that has just become low enough is still where the keyboard has moved it.
    if (top > 0 && document.body.offsetHeight <= height) window.scrollTo(0, 0);
    // What the browser has brought into sight may have moved with the page's new size.
    if (lowered !== null && hasRoomChanged)
      document.activeElement?.scrollIntoView?.({ block: "nearest" });
  };
  apply();
  const ends = [
    listen(["resize", "orientationchange"], apply),
    listen(["resize", "scroll"], apply, window.visualViewport),
  ];
  return () => ends.forEach((end) => end());
}

/** Some phones make the window lower for their keyboard. Others lay it over the page, and move that up. */
function visiblePart(): { top: number; height: number } {
  const { innerHeight, visualViewport: view } = window;
  if (!view) return { top: 0, height: innerHeight };
  // Two fingers make the view smaller too, which is no reason to lay out the page anew.
  return {
    top: view.scale === 1 ? Math.round(view.offsetTop) : 0,
    height: Math.min(innerHeight, Math.round(view.height * view.scale)),
  };
}

function listen(
  events: readonly string[],
  listener: () => void,
  target: EventTarget | null = window,
): () => void {
  for (const event of events) target?.addEventListener(event, listener);
  return () => {
    for (const event of events) target?.removeEventListener(event, listener);
  };
}
