/** Whether the screen is so now. False where media queries are not available. */
export function matchesMedia(query: string): boolean {
  return window.matchMedia?.(query).matches ?? false;
}
