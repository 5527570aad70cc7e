/** A wheel that rests so long has ended its turn. */
const REST_MS = 200;

/** As the `ref` of a row that scrolls to the side: a plain wheel reaches its last ones too. */
export function wheelSideways(row: HTMLElement | null): () => void {
  let turnedAt = -REST_MS;

  function turn(event: WheelEvent): void {
    const { deltaX, deltaY, shiftKey, ctrlKey, cancelable, timeStamp } = event;
    // Trackpads and Shift go sideways by themselves, and what has begun to scroll the page goes on with it.
    if (Math.abs(deltaX) > Math.abs(deltaY) || shiftKey || ctrlKey || !cancelable) return;
    const before = row!.scrollLeft;
    row!.scrollLeft += deltaY;
    // Where the row ends, the page waits for the next turn.
    if (row!.scrollLeft === before && timeStamp - turnedAt > REST_MS) return;
    turnedAt = timeStamp;
    event.preventDefault();
  }

  row?.addEventListener("wheel", turn, { passive: false });
  return () => row?.removeEventListener("wheel", turn);
}
