import { controlOf } from "./controlOf";
import { isTextField } from "./isTextField";
import { isNewcomer } from "./newcomers";

/** Rows that hold a link, or can be dragged, are no real ones. */
const BUTTONS = "button, summary, [role='button'], .member-item";

/** Where words can be marked, beside the text that answers them. */
const TALKS = ".message-list, .comment-list, .ticket-messages";

/** Here the press has to go on: it marks, opens a page beside this one or drags, or it meets what can't be used. */
const BORROWERS = `${TALKS}, a[target='_blank'], [role='button'][draggable='true'], button:disabled`;

/** Like a link what is in such a place takes the keyboard: what follows isn't for the text before. */
const TAKERS = "[data-takes-keyboard]";

/**
 * Whoever writes, writes on: a press of the mouse on a button leaves the keyboard in his text, and so does the right
 * button. Else his next space would press that button again. What needs the whole press gives the keyboard back at its
 * end, unless something was marked there. A finger has no keyboard but the one that such a press would call or send away.
 */
export function leaveFocusToWriters(): void {
  let isMouse = false;
  /** It had the keyboard when the mouse came down. */
  let text: HTMLElement | null = null;
  const noteText = (): void => {
    const focused = document.activeElement as HTMLElement;
    text = isMouse && isTextField(focused) ? focused : null;
  };
  window.addEventListener(
    "pointerdown",
    ({ pointerType }) => {
      isMouse = pointerType === "mouse";
      // The browser tells no more of a press on what can't be used.
      noteText();
    },
    true,
  );
  window.addEventListener(
    "mousedown",
    (event) => {
      // Once more: a menu that the press has closed has given the keyboard back.
      noteText();
      if (text && isBesideText(event)) event.preventDefault();
    },
    true,
  );
  // The menu has the keyboard. On a Mac the left button opens it, too.
  window.addEventListener("contextmenu", () => (text = null), true);
  // A press that has begun to drag is cancelled.
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(
      type,
      ({ target }) => {
        const pressed = target as Element;
        if (!text || !pressed.closest(BORROWERS)) return;
        // A search is over with a press on the talk: the next words are for that.
        if (text.matches("input") && pressed.closest(TALKS)) return;
        const hasMarked = document.getSelection()?.isCollapsed === false;
        if (!hasMarked && !isTextField(document.activeElement)) text.focus({ preventScroll: true });
      },
      true,
    );
  }
  window.addEventListener(
    "click",
    ({ target, defaultPrevented }) => {
      const control = controlOf(target) as HTMLElement | null;
      const taker = control?.closest<HTMLElement>(TAKERS);
      if (!defaultPrevented && taker?.dataset.takesKeyboard === "true") {
        control!.focus({ preventScroll: true });
      }
    },
    true,
  );
}

function isBesideText({ target, button }: MouseEvent): boolean {
  const control = controlOf(target);
  if (button === 2) return !isTextField(control);
  // What leads elsewhere takes the keyboard along, like a toast or a call: they are boxes that have come by themselves.
  return (
    control !== null &&
    control.matches(BUTTONS) &&
    !control.matches(BORROWERS) &&
    !isNewcomer(control.parentElement)
  );
}
