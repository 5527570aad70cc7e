const LONG_PRESS_MS = 450;
/** A finger is never quite still; further away it scrolls or drags. */
const MAX_DRIFT_PX = 10;

/** Only iPhones and iPads know this property, and only they tell a page nothing of a long press. */
export function lacksMenuGesture(): boolean {
  return CSS.supports("-webkit-touch-callout", "none");
}

/**
 * Raises "contextmenu" under a finger that rests, as other touch screens do by themselves. Where nothing
 * takes the event, the press stays what it was, and text can be selected by it.
 */
export function raiseMenusByLongPress(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { clientX: 0, clientY: 0 };
  let hasOpened = false;

  const giveUp = (): void => clearTimeout(timer);
  // The same press would go on to select the text under the menu, to scroll it away or to click.
  const keepFromPage = (event: Event): void => {
    if (hasOpened && event.cancelable) event.preventDefault();
  };

  document.addEventListener(
    "touchstart",
    ({ target, touches }) => {
      giveUp();
      hasOpened = false;
      const [touch] = touches;
      if (!touch || touches.length > 1) return;
      start = { clientX: touch.clientX, clientY: touch.clientY };
      timer = setTimeout(() => {
        const menu = new MouseEvent("contextmenu", { bubbles: true, cancelable: true, ...start });
        hasOpened = !target?.dispatchEvent(menu);
      }, LONG_PRESS_MS);
    },
    { passive: true },
  );
  document.addEventListener(
    "touchmove",
    (event) => {
      const { clientX = 0, clientY = 0 } = event.touches[0] ?? {};
      if (Math.hypot(clientX - start.clientX, clientY - start.clientY) > MAX_DRIFT_PX) giveUp();
      keepFromPage(event);
    },
    { passive: false },
  );
  document.addEventListener("touchend", (event) => {
    giveUp();
    keepFromPage(event);
    hasOpened = false;
  });
  document.addEventListener("touchcancel", () => {
    giveUp();
    hasOpened = false;
  });
  document.addEventListener("selectionchange", () => {
    if (hasOpened) getSelection()?.removeAllRanges();
  });
}
