/**
 * How a field for a number takes what is typed. Letters and blanks fall out; every sign stays for the form to judge:
 * without them "1.5" would be 15, and "-50" would be 50.
 */
export function numberAsTyped(typed: string): string {
  return typed.replaceAll(/[\p{L}\s]/gu, "").replaceAll(",", ".");
}
