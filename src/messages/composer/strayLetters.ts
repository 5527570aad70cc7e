import { isTextField } from "../../ui/isTextField";
import { moveByKey } from "../../ui/restingHand";

/** There letters choose something, or an answer is awaited. */
const TAKERS = "select, [role='menu'], [role='listbox'], [aria-busy='true']";
/**
 * Like a text these keep Enter after a press of the mouse, too: what leads elsewhere, has come by itself, or stands in a
 * talk with a key.
 */
const KEEPERS = "a:not([target='_blank']), [data-newcomer], [data-takes-keyboard='true']";
const CORRECTION = ".message-editor textarea";
/** Of a channel or dialog, of a post's comments, of a ticket. */
const FIELD = ":is(.message-field, .comment-field, .ticket-answer) textarea";
/** For so long whoever has been writing may be in the middle of his sentence. */
const SENTENCE_MS = 10_000;
/** From its edge to the middle of its first or last line. */
const LINE_PX = 20;

/** The open chat's field, since somebody has begun to write after his last press. */
let chosen: Element | null | undefined;
/** What has the keyboard by a press of the mouse, until it goes elsewhere. */
let pressed: Element | null = null;
/** Where he wrote last, and when; and whether he has pressed something else since. */
let last = { text: null as EventTarget | null, at: -Infinity, isLeft: false };

/**
 * Whoever has pressed something writes on: a letter, or a pasted text, that nothing takes goes to the open chat's
 * field, or to the message that he corrects there. But not to a field that comes up while he writes, after his own
 * channel has gone or before his dialog is there: that one waits for a press.
 */
export function gatherStrayLetters(): void {
  // The browser's way back is a press, too.
  for (const type of ["click", "popstate"]) {
    window.addEventListener(
      type,
      ({ target }) => {
        chosen = undefined;
        last.isLeft = target !== last.text;
      },
      true,
    );
  }
  // A click may also come from the keyboard.
  window.addEventListener("mouseup", () => (pressed = document.activeElement), true);
  for (const type of ["focusin", "input"]) {
    window.addEventListener(type, ({ target: text, timeStamp: at }) => {
      if (text !== pressed) pressed = null;
      if (isTextField(text)) last = { text, at, isLeft: false };
    });
  }
  // After the key to talk by, and before a message takes it for its menu, or a link opens once more.
  document.body.addEventListener("keydown", sendFromBeside, true);
  // After everything that takes keys, the one to talk by included.
  window.addEventListener("keydown", (event) => {
    // What he goes to by the keyboard, the space presses.
    if (event.key === "Tab") last.at = -Infinity;
    const isSpace = event.key === " ";
    if (event.defaultPrevented || !(isSpace || writes(event))) return;
    const field = openField();
    if (chosen === undefined) chosen = field;
    if (!field || field !== chosen) return;
    const target = event.target as Element;
    const text = textIn(field);
    if (isTextField(target)) {
      // The press may have led away from a correction, and left the keyboard there.
      if (!last.isLeft || !target.matches(CORRECTION) || target === text) return;
    } else if (isSpace && !isAmidst(text, event.timeStamp)) return;
    if (!target.closest(TAKERS) && isInSight(field)) text.focus({ preventScroll: true });
  });
}

/**
 * After a press of the mouse that has marked nothing Enter sends what is half-written, as if the keyboard had stayed
 * there.
 */
function sendFromBeside(event: KeyboardEvent): void {
  const { key, defaultPrevented, shiftKey, ctrlKey, altKey, metaKey } = event;
  if (key !== "Enter" || defaultPrevented || shiftKey || ctrlKey || altKey || metaKey) return;
  const target = event.target as Element;
  // Whoever has gone there by the keyboard means what he has gone to.
  if (target !== pressed || isTextField(target) || target.closest(`${TAKERS}, ${KEEPERS}`)) return;
  if (document.getSelection()?.isCollapsed === false) return;
  const field = openField();
  const text = field && textIn(field);
  if (!text?.value || text !== last.text || !isInSight(field!)) return;
  event.preventDefault();
  event.stopPropagation();
  text.focus({ preventScroll: true });
  moveByKey();
  text.dispatchEvent(new KeyboardEvent("keydown", event));
}

/** The one in which new messages are written. */
export function openField(): HTMLTextAreaElement | null {
  return document.querySelector(FIELD);
}

/**
 * Of the chat's texts the one where he wrote last; else an open correction, which is no new message. Out of sight it takes
 * nothing: his new words would stand in an old message.
 */
function textIn(field: HTMLTextAreaElement): HTMLTextAreaElement {
  const correction = document.querySelector<HTMLTextAreaElement>(CORRECTION);
  return last.text !== field && correction && isInSight(correction) ? correction : field;
}

/** What fills in a password sends keys without a name. */
function writes({ key, code, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey ? code === "KeyV" : !altKey && /^\S$/u.test(key);
}

/** Whether a space now stands between two words there. Else it scrolls, or presses what has the keyboard. */
function isAmidst(text: HTMLTextAreaElement, now: number): boolean {
  return text === last.text && text.value !== "" && now - last.at < SENTENCE_MS;
}

/** A line of it, at least: it isn't scrolled away, and no window, picture or call lies over it. */
function isInSight(field: Element): boolean {
  const { left, top, bottom, width, height } = field.getBoundingClientRect();
  const lines = [top + LINE_PX, top + height / 2, bottom - LINE_PX];
  return lines.some((y) => document.elementFromPoint(left + width / 2, y) === field);
}
