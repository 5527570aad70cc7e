import { stripTrailingPunctuation, toWebAddress } from "./webAddress";

/** Where a link begins and how far it may go: also in the middle of a word, up to a space or "<". */
export const URL_REGEX = /(?:https?:\/\/|www\.)[^\s<]+/gi;

export interface LinkPiece {
  text: string;
  /** Null for the text around the links. */
  address: string | null;
}

/** Cuts a line into its links, shown as written, and what stands between them. */
export function splitLinks(line: string): LinkPiece[] {
  const pieces: LinkPiece[] = [];
  let plainFrom = 0;
  for (const { 0: match, index } of line.matchAll(URL_REGEX)) {
    const text = stripTrailingPunctuation(match);
    const address = toWebAddress(text);
    if (address) {
      if (index > plainFrom) pieces.push({ text: line.slice(plainFrom, index), address: null });
      pieces.push({ text, address });
      plainFrom = index + text.length;
    }
  }
  if (plainFrom < line.length) pieces.push({ text: line.slice(plainFrom), address: null });
  return pieces;
}
