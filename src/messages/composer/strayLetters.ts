import { isTextField } from "../../ui/isTextField";

/** There letters choose something, or an answer is awaited. */
const TAKERS = "select, [role='menu'], [role='listbox'], [aria-busy='true']";
const CORRECTION = ".message-editor textarea";
/** Of a channel or dialog, of a post's comments, of a ticket. */
const FIELD = ":is(.message-field, .comment-field, .ticket-answer) textarea";
/** For so long whoever has been writing may be in the middle of his sentence. */
const SENTENCE_MS = 10_000;

/** The open chat's field, since somebody has begun to write after his last press. */
let chosen: Element | null | undefined;
/** Where he wrote last, and when. */
let last = { text: null as EventTarget | null, at: -Infinity };

/**
 * Whoever has pressed something writes on: a letter, or a pasted text, that nothing takes goes to the open chat's
 * field, or to the message that he corrects there. But not to a field that comes up while he writes, after his own
 * channel has gone or before his dialog is there: that one waits for a press.
 */
export function gatherStrayLetters(): void {
  // The browser's way back is a press, too.
  for (const type of ["click", "popstate"]) {
    window.addEventListener(type, () => (chosen = undefined), true);
  }
  for (const type of ["focusin", "input"]) {
    window.addEventListener(type, ({ target: text, timeStamp: at }) => {
      if (isTextField(text)) last = { text, at };
    });
  }
  // After everything that takes keys, the one to talk by included.
  window.addEventListener("keydown", (event) => {
    // What he goes to by the keyboard, the space presses.
    if (event.key === "Tab") last.at = -Infinity;
    const isSpace = event.key === " ";
    if (event.defaultPrevented || !(isSpace || writes(event))) return;
    const field = document.querySelector<HTMLTextAreaElement>(FIELD);
    if (chosen === undefined) chosen = field;
    const { target } = event;
    if (!field || field !== chosen || isTextField(target)) return;
    const text = textIn(field);
    if (isSpace && !isAmidst(text, event.timeStamp)) return;
    if (!(target as Element).closest(TAKERS) && isInSight(field))
      text.focus({ preventScroll: true });
  });
}

/** Of the chat's texts the one where he wrote last; else an open correction, which is no new message. */
function textIn(field: HTMLTextAreaElement): HTMLTextAreaElement {
  return last.text === field ? field : (document.querySelector(CORRECTION) ?? field);
}

/** What fills in a password sends keys without a name. */
function writes({ key, code, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey ? code === "KeyV" : !altKey && /^\S$/u.test(key);
}

/** Whether a space now stands between two words there. Else it scrolls, or presses what has the keyboard. */
function isAmidst(text: HTMLTextAreaElement, now: number): boolean {
  return text === last.text && text.value !== "" && now - last.at < SENTENCE_MS;
}

/** No window, picture or call lies over it. */
function isInSight(field: Element): boolean {
  const { left, top, width, height } = field.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2) === field;
}
