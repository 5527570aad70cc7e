import { writeOn } from "./writeOn";

/**
 * As the `ref` of what goes with its own press, above a field for messages: whoever has taken it back by the keyboard
 * writes on.
 */
export function leaveFocusToField(element: HTMLElement | null): () => void {
  return () => {
    if (!element?.contains(document.activeElement)) return;
    // The text of a message under edit may stand before it.
    const texts = element.closest(".composer, .comment-field")?.querySelectorAll("textarea");
    writeOn(texts?.item(texts.length - 1));
  };
}
