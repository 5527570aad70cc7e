/**
 * Calls back at an even pace, hidden page or not: browsers slow down a silent page's own timers to
 * one call a second when another window covers it, but not those of its workers. Who speaks while
 * playing must not be heard in pieces. Returns the end.
 */
export function steadyInterval(callBack: () => void, delayMs: number): () => void {
  const script = new Blob([`setInterval(() => postMessage(0), ${delayMs})`], {
    type: "text/javascript",
  });
  const address = URL.createObjectURL(script);
  const worker = new Worker(address);
  worker.addEventListener("message", callBack);
  return () => {
    worker.terminate();
    URL.revokeObjectURL(address);
  };
}
