import type { LinkPiece } from "../../messages/links/bareLinks";
import { toWebAddress } from "../../messages/links/webAddress";

/**
 * Cuts a line into its links of the form "[label](address)" and what stands between them. The label
 * holds anything but "]", the address anything but ")" and spaces. Not an expression: a line of
 * opening brackets would be read to its end once for each of them.
 */
export function splitMarkdownLinks(line: string): LinkPiece[] {
  const pieces: LinkPiece[] = [];
  let plainFrom = 0;
  let searchFrom = 0;
  let addressEnd = -1;
  while (true) {
    const open = line.indexOf("[", searchFrom);
    const close = open < 0 ? -1 : line.indexOf("]", open);
    if (close < 0) break;
    searchFrom = close + 1;
    if (close === open + 1 || line.charAt(close + 1) !== "(") continue;

    const addressStart = close + 2;
    if (addressEnd < addressStart) addressEnd = endOfAddress(line, addressStart);
    if (line.charAt(addressEnd) !== ")" || addressEnd === addressStart) continue;

    searchFrom = addressEnd + 1;
    const address = toWebAddress(line.slice(addressStart, addressEnd));
    if (address) {
      if (open > plainFrom) pieces.push({ text: line.slice(plainFrom, open), address: null });
      pieces.push({ text: line.slice(open + 1, close), address });
      plainFrom = searchFrom;
    }
  }
  if (plainFrom < line.length) pieces.push({ text: line.slice(plainFrom), address: null });
  return pieces;
}

function endOfAddress(line: string, from: number): number {
  const end = /[)\s]/g;
  end.lastIndex = from;
  return end.exec(line)?.index ?? line.length;
}
