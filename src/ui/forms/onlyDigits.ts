/** How a field for a whole number takes what is typed. */
export function onlyDigits(typed: string): string {
  return typed.replaceAll(/\D/g, "");
}
