/** Gives a question that answers yes, and then no until the time has passed. */
export function atMostEvery(milliseconds: number): () => boolean {
  let last = 0;
  return () => {
    const now = Date.now();
    if (Math.abs(now - last) < milliseconds) {
      return false;
    }
    last = now;
    return true;
  };
}
