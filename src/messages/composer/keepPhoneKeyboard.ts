import type { MouseEvent } from "react";

/** It would go when a finger presses something beside the text. */
export function keepPhoneKeyboard(event: MouseEvent): void {
  if ((event.target as Element).closest("button")) event.preventDefault();
}
