import { useLayoutEffect } from "react";
import { pageClock } from "../core/clock";
import { DOUBLE_PRESS_MS, isRepeated, NO_PRESS } from "./pressOnce";

/**
 * For buttons that go when they are pressed: the second press of a double one would fall on whatever comes up
 * in their place.
 */
export function useSinglePress(): void {
  useLayoutEffect(() => {
    let last = NO_PRESS;
    const note = (press: MouseEvent): void => void (last = press);
    window.addEventListener("click", note, true);
    return () => {
      window.removeEventListener("click", note, true);
      dropSecondPress(last);
    };
  }, []);
}

function dropSecondPress(first: typeof NO_PRESS): void {
  const drop = (event: MouseEvent): void => {
    const isKey = event.detail === 0;
    if (isKey || !isRepeated(event, event, first)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", drop, true);
  pageClock.after(DOUBLE_PRESS_MS, () => window.removeEventListener("click", drop, true));
}
