import type { MouseEvent } from "react";

/** Whoever presses something beside the text writes on, and a phone keeps its keyboard open. */
export function leaveFocusInField(event: MouseEvent): void {
  if ((event.target as Element).closest("button")) event.preventDefault();
}
