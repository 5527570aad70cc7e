/** "#RRGGBB", or null while it is but half typed. */
export function wholeColor(text: string | null | undefined): string | null {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text ?? "")?.[1];
  return digits ? `#${digits.toUpperCase()}` : null;
}
