import { isTextField } from "../../ui/isTextField";

/** There letters choose something, or an answer is awaited. */
const TAKERS = "select, [role='menu'], [role='listbox'], [aria-busy='true']";

/** The open chat's field, since somebody has begun to write after his last press. */
let chosen: Element | null | undefined;

/**
 * Whoever has pressed something writes on: a letter, or a pasted text, that nothing takes goes to the open chat's
 * field. But not to one that comes up while he writes, after his own channel has gone or before his dialog is there:
 * that one waits for a press.
 */
export function gatherStrayLetters(): void {
  // The browser's way back is a press, too.
  for (const type of ["click", "popstate"]) {
    window.addEventListener(type, () => (chosen = undefined), true);
  }
  // After everything that takes keys, the one to talk by included.
  window.addEventListener("keydown", (event) => {
    if (event.defaultPrevented || !writes(event)) return;
    const field = document.querySelector<HTMLElement>(".message-field textarea");
    if (chosen === undefined) chosen = field;
    const { target } = event;
    if (!field || field !== chosen || isTextField(target)) return;
    if (!(target as Element).closest(TAKERS) && isInSight(field))
      field.focus({ preventScroll: true });
  });
}

/** What fills in a password sends keys without a name. */
function writes({ key, code, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey ? code === "KeyV" : !altKey && /^\S$/u.test(key);
}

/** No window, picture or call lies over it. */
function isInSight(field: Element): boolean {
  const { left, top, width, height } = field.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2) === field;
}
