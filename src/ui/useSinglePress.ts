import { useLayoutEffect } from "react";
import { pageClock } from "../core/clock";

/** The longest time between two presses that a browser takes for a double one. */
const DOUBLE_PRESS_MS = 500;

/**
 * For buttons that go when they are pressed: the second press of a double one would fall on whatever comes up
 * in their place.
 */
export function useSinglePress(): void {
  useLayoutEffect(() => dropSecondPress, []);
}

function dropSecondPress(): void {
  const drop = (event: MouseEvent): void => {
    if (event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", drop, true);
  pageClock.after(DOUBLE_PRESS_MS, () => window.removeEventListener("click", drop, true));
}
