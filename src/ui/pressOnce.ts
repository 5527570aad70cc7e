import type { KeyboardEvent, MouseEvent } from "react";

/** People who mean to press once press twice within it. */
export const DOUBLE_PRESS_MS = 500;
/** No finger hits the very same place again. */
const SAME_PLACE_PX = 24;

type Place = Pick<MouseEvent, "timeStamp" | "clientX" | "clientY">;
type Press = Place & Pick<MouseEvent, "detail">;

export const NO_PRESS: Place = { timeStamp: -DOUBLE_PRESS_MS, clientX: 0, clientY: 0 };
let last = NO_PRESS;

/**
 * What a button wears that does something at once and without a question. Only the first press of a double
 * one counts, and only the first of a key held down: by the second the work may be done, and it would buy
 * again, or strike what has moved into the place of what is gone.
 *
 *     <button type="button" className="btn" {...pressOnce(() => void buy(item), isBuying)}>
 *
 * Of several buttons that are busy together one shows it, and the others have `aria-busy={false}` after this.
 */
export function pressOnce(act: () => void, busy = false) {
  return {
    "aria-busy": busy,
    // Not disabled, which would take the keyboard away from it.
    "aria-disabled": busy || undefined,
    onClick(press: Press & { readonly nativeEvent: object }): void {
      const isFirst = !isRepeated(press, press.nativeEvent, last);
      last = { timeStamp: press.timeStamp, clientX: press.clientX, clientY: press.clientY };
      if (isFirst && !busy) act();
    },
    onKeyDown(event: Pick<KeyboardEvent, "key" | "repeat" | "preventDefault">): void {
      // Held down it presses again and again, the first time only after a while.
      if (event.key === "Enter" && event.repeat) event.preventDefault();
      // Keys have no place: who moves on by them means the next button too.
      if (event.key === "Tab") last = NO_PRESS;
    },
  } as const;
}

/**
 * Whether it is the second press of a double one. Browsers count the presses of a mouse themselves, but neither
 * taps nor keys. Most of them tell by the native event what has pressed.
 */
export function isRepeated(
  { detail, timeStamp, clientX, clientY }: Press,
  nativeEvent: object,
  before: Place,
): boolean {
  if ((nativeEvent as PointerEvent).pointerType === "mouse") return detail > 1;
  const isNear = Math.hypot(clientX - before.clientX, clientY - before.clientY) < SAME_PLACE_PX;
  return isNear && timeStamp - before.timeStamp < DOUBLE_PRESS_MS;
}

/**
 * What a finger has just touched, to close something that lies beside it, is neither pressed nor written in.
 * To be called while the finger goes down.
 */
export function dropTap(): void {
  const end = new AbortController();
  const options = { capture: true, signal: end.signal };
  const drop = (event: Event): void => {
    event.preventDefault();
    event.stopPropagation();
  };
  // The focus goes with the former, and all else with the latter, the last that comes of a tap.
  window.addEventListener("mousedown", drop, options);
  window.addEventListener(
    "click",
    (event) => {
      drop(event);
      end.abort();
    },
    options,
  );
  // A finger that scrolls or rests presses nothing.
  for (const other of ["pointerdown", "pointercancel"]) {
    window.addEventListener(other, () => end.abort(), options);
  }
}
