import { clampTextLength } from "../../core/api/textLimits";

/**
 * As much as a page draws at once. The time for a text without breaks, or for accents piled upon one
 * letter, grows with the square of its length, and every line break costs a line.
 */
const MAX_LENGTH = 3000;
const MAX_LINES = 30;

/** No letter of any language wears so many marks. */
const PILE_OF_MARKS = /\p{M}{40}/u;

const LINE_BREAK = /\r\n|[\n\v\f\r\u0085\u2028\u2029]/g;

/**
 * The beginning of a text: whole lines, or a long line up to a word's end; all of a text that is short.
 */
export function beginningOf(text: string): string {
  const pile = PILE_OF_MARKS.exec(text.slice(0, MAX_LENGTH));
  const start = text.slice(0, pile ? pile.index + pile[0].length : MAX_LENGTH);
  LINE_BREAK.lastIndex = 0;
  for (let lines = 1; LINE_BREAK.test(start); lines += 1) {
    if (lines === MAX_LINES) return start.slice(0, LINE_BREAK.lastIndex);
  }
  if (pile || start.length === text.length) return start;
  const wordEnd = start.search(/\s\S*$/);
  return wordEnd > 0 ? start.slice(0, wordEnd + 1) : clampTextLength(text, MAX_LENGTH);
}

/** The whole text in parts that are drawn one by one. */
export function textParts(text: string): string[] {
  const parts: string[] = [];
  for (let from = 0; from < text.length; from += parts.at(-1)!.length) {
    parts.push(beginningOf(text.slice(from)));
  }
  return parts;
}
