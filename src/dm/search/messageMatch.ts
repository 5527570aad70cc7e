import { clampTextLength } from "../../core/api/textLimits";
import type { DmMessage } from "../../core/records";

/** Where a message answers a search. The sought words come in lower case. */

const MAX_EXCERPT = 80;
const AROUND = 22;

/** The latest message that holds the words. */
export function findMessageMatch(
  messages: readonly DmMessage[],
  term: string,
): DmMessage | undefined {
  return messages.findLast(({ content }) => content?.toLowerCase().includes(term));
}

/** What is left of a letter or emoji that was cut in two. */
const TORN_START = /^[\uDC00-\uDFFF\u200D\p{M}\p{Emoji_Modifier}]+/u;

/** The words with a little of what stands around them. */
export function buildSnippet(text: string, term: string): string {
  const place = text.toLowerCase().indexOf(term);
  if (place < 0) {
    const beginning = clampTextLength(text, MAX_EXCERPT);
    return beginning === text ? text : `${beginning}...`;
  }
  const start = Math.max(0, place - AROUND);
  const before = text.slice(start, place);
  const found = clampTextLength(text.slice(place), term.length + AROUND);
  const excerpt = (start > 0 ? before.replace(TORN_START, "") : before) + found;
  const isCut = place + found.length < text.length;
  return `${start > 0 ? "…" : ""}${excerpt.trim()}${isCut ? "…" : ""}`;
}
