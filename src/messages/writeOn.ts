import { isTextField } from "../ui/isTextField";
import { matchesMedia } from "../ui/matchesMedia";

/** Gives the keyboard to who goes on with a text. A phone's neither comes nor goes by it. */
export function writeOn(text: HTMLElement | null | undefined): void {
  const callsKeyboard = matchesMedia("(pointer: coarse)") && !isTextField(document.activeElement);
  if (!callsKeyboard) text?.focus();
}
