import type { KeyboardEvent, MouseEvent } from "react";

/** People who mean to press once press twice within it. */
const DOUBLE_PRESS_MS = 500;
/** No finger hits the very same place again. */
const SAME_PLACE_PX = 24;

type Press = Pick<MouseEvent, "detail" | "timeStamp" | "clientX" | "clientY"> & {
  /** Which in most browsers knows what has pressed. */
  readonly nativeEvent: object;
};

const NONE = { timeStamp: -DOUBLE_PRESS_MS, clientX: 0, clientY: 0 };
let last = NONE;

/**
 * What a button wears that does something at once and without a question. Only the first press of a double
 * one counts, and only the first of a key held down: by the second the work may be done, and it would buy
 * again, or strike what has moved into the place of what is gone.
 *
 *     <button type="button" className="btn" {...pressOnce(() => void buy(item), isBuying)}>
 */
export function pressOnce(act: () => void, busy = false) {
  return {
    "aria-busy": busy,
    // Not disabled, which would take the keyboard away from it.
    "aria-disabled": busy || undefined,
    onClick(press: Press): void {
      const isFirst = !isRepeated(press);
      last = { timeStamp: press.timeStamp, clientX: press.clientX, clientY: press.clientY };
      if (isFirst && !busy) act();
    },
    onKeyDown(event: Pick<KeyboardEvent, "key" | "repeat" | "preventDefault">): void {
      // Held down it presses again and again, the first time only after a while.
      if (event.key === "Enter" && event.repeat) event.preventDefault();
      // Keys have no place: who moves on by them means the next button too.
      if (event.key === "Tab") last = NONE;
    },
  } as const;
}

/** Browsers count the presses of a mouse themselves, but neither taps nor keys. */
function isRepeated({ detail, timeStamp, clientX, clientY, nativeEvent }: Press): boolean {
  if ((nativeEvent as PointerEvent).pointerType === "mouse") return detail > 1;
  const isNear = Math.hypot(clientX - last.clientX, clientY - last.clientY) < SAME_PLACE_PX;
  return isNear && timeStamp - last.timeStamp < DOUBLE_PRESS_MS;
}
