import { DOUBLE_PRESS_MS } from "./pressOnce";

/**
 * Enter presses whatever has the focus, and the focus moves by itself: a window that closes gives it back to the
 * button that has opened it. Held down, or pressed twice, Enter would go on there and open the window again.
 */
export function keepEnterWhereItBegan(): void {
  let last: KeyboardEvent | null = null;
  // Whoever types or points in between means what comes next.
  const forget = (): void => void (last = null);
  window.addEventListener("input", forget, true);
  window.addEventListener("pointerdown", forget, true);
  window.addEventListener("keydown", handleKey, true);

  function handleKey(event: KeyboardEvent): void {
    if (event.key !== "Enter") {
      forget();
    } else if (last && goesOnElsewhere(event, last)) {
      event.preventDefault();
      event.stopPropagation();
    } else {
      last = event;
    }
  }
}

function goesOnElsewhere(event: KeyboardEvent, first: KeyboardEvent): boolean {
  const isSamePress = event.repeat || event.timeStamp - first.timeStamp < DOUBLE_PRESS_MS;
  return isSamePress && event.target !== first.target;
}
