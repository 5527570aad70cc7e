import { clampTextLength } from "../../core/api/textLimits";

interface Limits {
  readonly length: number;
  readonly lines: number;
}

/**
 * As much as a page draws at once. Many an alphabet takes its time, and a list of short lines costs as much as the
 * lines that a long text fills on a phone.
 */
const DRAWN: Limits = { length: 3000, lines: 80 };

/** As much as a field holds without being slow to type in. */
export const TYPED: Limits = { length: 8000, lines: 400 };

/** Where a text has to be cut off at once. */
const TRAPS = [
  // No letter of any language wears so many marks.
  /(?:^|\P{M})\p{M}{40}/u,
  // No picture is joined from so many.
  /(?:\u200D\P{M}){20}/u,
  // Letters that join are laid out anew for every line of a word, and no word has so many.
  /(?:^|[^\p{scx=Arab}\p{scx=Nkoo}])[\p{scx=Arab}\p{scx=Nkoo}]{300}/u,
];

const LINE_BREAK = /\r\n|[\n\v\f\r\u0085\u2028\u2029]/g;

/**
 * The beginning of a text: whole lines, or a long line up to a word's end; all of a text that is short.
 */
export function beginningOf(
  text: string,
  { length, lines }: Limits = DRAWN,
  traps: readonly RegExp[] = TRAPS,
): string {
  let start = text.slice(0, length);
  const whole = start.length;
  for (const trap of traps) {
    const match = trap.exec(start);
    if (match) start = start.slice(0, match.index + match[0].length);
  }
  LINE_BREAK.lastIndex = 0;
  for (let count = 1; LINE_BREAK.test(start); count += 1) {
    if (count === lines) return start.slice(0, LINE_BREAK.lastIndex);
  }
  if (start.length < whole || whole === text.length) return start;
  const wordEnd = start.search(/\s\S*$/);
  return wordEnd > 0 ? start.slice(0, wordEnd + 1) : clampTextLength(text, length);
}

/** The whole text in parts that are drawn one by one. */
export function textParts(text: string): string[] {
  // Looked for once, and not in each of thirty thousand parts.
  const traps = TRAPS.filter((trap) => trap.test(text));
  const parts: string[] = [];
  for (let from = 0; from < text.length; from += parts.at(-1)!.length) {
    parts.push(beginningOf(text.slice(from), DRAWN, traps));
  }
  return parts;
}
