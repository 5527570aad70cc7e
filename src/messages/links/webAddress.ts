import { parseAddress } from "../../core/addresses";

/** Servers take no longer ones. What is longer may also be the torn beginning of a very long text. */
const MAX_ADDRESS_LENGTH = 2048;

/**
 * What someone else wrote becomes a link only when it leads to the web. Anything else, a script for
 * example, is null; an address without a scheme gets "https://".
 */
export function toWebAddress(text: string | null | undefined): string | null {
  const written = (text ?? "").trim();
  const hasScheme = /^https?:\/\//i.test(written);
  // Digits after the colon are a port.
  const hasOtherScheme = !hasScheme && /^[a-z][a-z\d+.-]*:(?!\d)/i.test(written);
  if (!written || hasOtherScheme || written.length > MAX_ADDRESS_LENGTH) {
    return null;
  }
  const address = hasScheme ? written : `https://${written}`;
  return parseAddress(address) ? address : null;
}

const TRAILING_PUNCTUATION = "),.!?;:]";

/** An address without the punctuation of the sentence around it. */
export function stripTrailingPunctuation(value: string): string {
  // Not an expression: it would look at a long run of points once for each of them.
  let end = value.length;
  while (end > 0 && TRAILING_PUNCTUATION.includes(value.charAt(end - 1))) {
    end -= 1;
  }
  return value.slice(0, end);
}
