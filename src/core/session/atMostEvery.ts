/** Returns a function that gives true at most once in the given time, and false in between. */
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
