/**
 * Calls back within each press by which a browser lets the page make sound, until the result is called. A finger
 * counts when it has left the screen, and not when it comes down.
 */
export function onCountedPress(job: () => void): () => void {
  const listen = (): void => {
    // Escape is no press. Older browsers don't tell.
    const activation = navigator.userActivation as UserActivation | undefined;
    if (activation?.isActive !== false) job();
  };
  // Before any view can keep the event to itself.
  window.addEventListener("click", listen, true);
  window.addEventListener("keydown", listen, true);
  return () => {
    window.removeEventListener("click", listen, true);
    window.removeEventListener("keydown", listen, true);
  };
}
