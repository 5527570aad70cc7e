import type { MouseEvent } from "react";

/** People who mean to press once press twice within it. */
const DOUBLE_PRESS_MS = 500;
/** No finger hits the very same place again. */
const SAME_PLACE_PX = 24;

type Press = Pick<MouseEvent, "detail" | "timeStamp" | "clientX" | "clientY">;

let last = { timeStamp: -DOUBLE_PRESS_MS, clientX: 0, clientY: 0 };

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
    onClick({ detail, timeStamp, clientX, clientY }: Press): void {
      const isSoon = timeStamp - last.timeStamp < DOUBLE_PRESS_MS;
      const isNear = Math.hypot(clientX - last.clientX, clientY - last.clientY) < SAME_PLACE_PX;
      last = { timeStamp, clientX, clientY };
      // The browser counts presses of the mouse itself, also one that began on something else.
      const isRepeated = detail > 1 || (isSoon && isNear);
      if (!busy && !isRepeated) act();
    },
  } as const;
}
