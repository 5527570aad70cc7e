/**
 * Whether a key only works on a word that is being composed, as Chinese and Japanese are written. Safari ends the
 * composing before it tells of the Enter that has confirmed the word, and names it by this number alone.
 */
export function composesWord({ isComposing, keyCode }: KeyboardEvent): boolean {
  return isComposing || keyCode === 229;
}
