/**
 * Runs in a page: how long its one thread is busy with an act and with the frame that shows it, until
 * everything has been laid out and painted.
 */
export async function workOfFrame(act: () => void): Promise<number> {
  const acted = performance.now();
  act();
  const actTime = performance.now() - acted;
  return new Promise((resolve) => {
    let start = 0;
    const begin = (): void => void (start ||= performance.now());
    // Where the act has scrolled something, the frame begins with telling so.
    window.addEventListener("scroll", begin, { capture: true, once: true });
    requestAnimationFrame(() => {
      begin();
      window.removeEventListener("scroll", begin, { capture: true });
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(actTime + performance.now() - start);
      port2.postMessage(null);
    });
  });
}
