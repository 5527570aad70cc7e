import { clampTextLength } from "../../core/api/textLimits";

interface Limits {
  readonly length: number;
  readonly lines: number;
}

/**
 * As much as a page draws at once. The time for accents piled upon one letter, and for some alphabets,
 * grows with the square of the length, and every line break costs a line.
 */
const DRAWN: Limits = { length: 3000, lines: 30 };

/** As much as a field holds without being slow to type in. */
export const TYPED: Limits = { length: 8000, lines: 400 };

/** No letter of any language wears so many marks. */
const PILE_OF_MARKS = /\p{M}{40}/u;

/** Joined letters without a break are laid out anew for every line. It is longer than any link. */
const ENDLESS_WORD = /(?:^|\s)\S{2100}/u;

const LINE_BREAK = /\r\n|[\n\v\f\r\u0085\u2028\u2029]/g;

/**
 * The beginning of a text: whole lines, or a long line up to a word's end; all of a text that is short.
 */
export function beginningOf(text: string, { length, lines }: Limits = DRAWN): string {
  const within = text.slice(0, length);
  const end = Math.min(endOf(PILE_OF_MARKS, within), endOf(ENDLESS_WORD, within));
  const start = within.slice(0, end);
  LINE_BREAK.lastIndex = 0;
  for (let count = 1; LINE_BREAK.test(start); count += 1) {
    if (count === lines) return start.slice(0, LINE_BREAK.lastIndex);
  }
  if (start.length === text.length) return start;
  if (end < length) return clampTextLength(text, end);
  const wordEnd = start.search(/\s\S*$/);
  return wordEnd > 0 ? start.slice(0, wordEnd + 1) : clampTextLength(text, length);
}

/** The whole text in parts that are drawn one by one. */
export function textParts(text: string): string[] {
  const parts: string[] = [];
  for (let from = 0; from < text.length; from += parts.at(-1)!.length) {
    parts.push(beginningOf(text.slice(from)));
  }
  return parts;
}

function endOf(pattern: RegExp, text: string): number {
  const match = pattern.exec(text);
  return match ? match.index + match[0].length : Infinity;
}
