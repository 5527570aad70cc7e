import { matchesMedia } from "../ui/matchesMedia";

/**
 * As the `ref` of what goes with its own press, above a field for messages: whoever has taken it back by the keyboard
 * writes on. No phone shows its keyboard for that.
 */
export function leaveFocusToField(element: HTMLElement | null): () => void {
  return () => {
    const callsKeyboard = matchesMedia("(pointer: coarse)");
    if (callsKeyboard || !element?.contains(document.activeElement)) return;
    // The text of a message under edit may stand before it.
    const texts = element.closest(".composer, .comment-field")?.querySelectorAll("textarea");
    texts?.item(texts.length - 1)?.focus();
  };
}
