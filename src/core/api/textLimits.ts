/** Limits of the service, in UTF-16 code units. */
export const USERNAME_MAX_LENGTH = 32;
export const GUILD_NAME_MAX_LENGTH = 32;

/** Signs that one letter or emoji is made of; more of them are piled up to do harm, and may be torn. */
const LONGEST_LETTER = 40;

/** Making one costs more than all that it cuts, and every face without a picture asks for it. */
const letters = new Intl.Segmenter();

/** Cuts a text to a limit, before a letter or emoji that would be torn; a limit that is no positive number cuts nothing. */
export function clampTextLength(
  value: string | number | null | undefined,
  maxLength: number,
): string {
  const text = String(value ?? "");
  if (!(maxLength > 0) || text.length <= maxLength) return text;
  // No more is looked at than the cut needs: the text may be as long as a book.
  const start = text.slice(0, maxLength + 2);
  const end = letters.segment(start).containing(maxLength)?.index ?? maxLength;
  if (maxLength - end < LONGEST_LETTER) return start.slice(0, end);
  return start.slice(0, maxLength).replace(/[\uD800-\uDBFF]$/, "");
}

/** Draws nothing at the start of a name. */
const UNSEEN_START = /^[\s\p{Bidi_Control}]+/u;

/** What stands for a missing picture: the first letters of a name, each of them whole. */
export function initialsOf(name: string | null | undefined, count = 1): string {
  const start = clampTextLength(name?.replace(UNSEEN_START, ""), LONGEST_LETTER * count);
  const first = Array.from(letters.segment(start), ({ segment }) => segment).slice(0, count);
  return first.join("").toUpperCase();
}
