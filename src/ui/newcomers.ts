/** Nobody sees something new, or that an answer has come, and presses in less. */
export const MOMENT_MS = 500;

/**
 * As the `ref` of what always comes by itself, like a toast or a call that rings. For a moment presses go through to
 * what lies beneath, where they were meant for.
 */
export function asNewcomer(element: HTMLElement | null): () => void {
  const { dataset, style } = element!;
  dataset.newcomer = "";
  style.pointerEvents = "none";
  const timer = setTimeout(() => (style.pointerEvents = ""), MOMENT_MS);
  return () => clearTimeout(timer);
}

/** Whether it, or what it lies in, has come by itself, however long ago. */
export function isNewcomer(element: Element | null): boolean {
  return Boolean(element?.closest("[data-newcomer]"));
}
