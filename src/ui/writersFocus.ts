import { controlOf } from "./controlOf";
import { isTextField } from "./isTextField";
import { isNewcomer } from "./newcomers";

/** Rows that hold a link, or can be dragged, are no real ones. */
const BUTTONS = "button, summary, [role='button'], .member-item";

/** Like a link what is in such a place takes the keyboard: what follows isn't for the text before. */
const TAKERS = "[data-takes-keyboard]";

/**
 * Whoever writes, writes on: a press of the mouse on a button leaves the keyboard in his text, and so does the right
 * button. Else his next space would press that button again. A finger has no keyboard but the one that such a press
 * would call or send away.
 */
export function leaveFocusToWriters(): void {
  let isMouse = false;
  window.addEventListener(
    "pointerdown",
    ({ pointerType, target }) => {
      isMouse = pointerType === "mouse";
      // The browser tells no more of a press on what can't be used, as an emptied form can't be sent again.
      if (isMouse && (target as Element).closest("button:disabled")) giveBack();
    },
    true,
  );
  window.addEventListener(
    "mousedown",
    (event) => {
      if (!isMouse || !isTextField(document.activeElement) || !isBesideText(event)) return;
      // Only a press that goes on can drag: there the text gets the keyboard back.
      if (event.button === 0 && controlOf(event.target)!.matches("[draggable='true']")) giveBack();
      else event.preventDefault();
    },
    true,
  );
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

/** The keyboard, which the press under way takes from a text. */
function giveBack(): void {
  const text = document.activeElement as HTMLElement;
  if (isTextField(text)) setTimeout(() => text.focus({ preventScroll: true }));
}

function isBesideText({ target, button }: MouseEvent): boolean {
  const control = controlOf(target);
  if (button === 2) return !isTextField(control);
  // What leads elsewhere takes the keyboard along, like a toast or a call: they are boxes that have come by themselves.
  return control !== null && control.matches(BUTTONS) && !isNewcomer(control.parentElement);
}
