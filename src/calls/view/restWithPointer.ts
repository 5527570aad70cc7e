const REST_MS = 3000;

/**
 * Marks the panel while the pointer rests on it: over the whole screen it has nowhere else to be, and what
 * stands on the picture is in the way then.
 */
export function restWithPointer(panel: HTMLElement): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const move = (): void => {
    panel.classList.remove("is-resting");
    clearTimeout(timer);
    timer = setTimeout(() => panel.classList.add("is-resting"), REST_MS);
  };
  panel.addEventListener("pointermove", move);
  return () => {
    clearTimeout(timer);
    panel.removeEventListener("pointermove", move);
  };
}
