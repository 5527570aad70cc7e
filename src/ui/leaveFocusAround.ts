/**
 * As the `ref` of what may go while the keyboard stands on it: the keyboard then goes on from what
 * surrounds it, and not from the top of the page.
 */
export function leaveFocusAround(element: HTMLElement | null): () => void {
  return () => {
    if (!element?.contains(document.activeElement)) return;
    element.parentElement?.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
  };
}
