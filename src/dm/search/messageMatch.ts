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

/** The words with a little of what stands around them. */
export function buildSnippet(text: string, term: string): string {
  const place = text.toLowerCase().indexOf(term);
  if (place < 0) {
    return text.length > MAX_EXCERPT ? `${text.slice(0, MAX_EXCERPT)}...` : text;
  }
  const start = Math.max(0, place - AROUND);
  const end = Math.min(text.length, place + term.length + AROUND);
  const before = start > 0 ? "…" : "";
  const after = end < text.length ? "…" : "";
  return before + text.slice(start, end).trim() + after;
}
