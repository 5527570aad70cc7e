import type { Clock } from "../clock";
import { signInSignal } from "./signInSignal";

/** As long as the newest choice waits for the answer to the one before. */
const PATIENCE_MS = 3000;

/**
 * For what is chosen again before the service has answered. One choice goes out at a time, and after it the newest of
 * those made meanwhile, so that the last one is also the last to arrive. All of them end as that one does.
 *
 * With a clock the newest goes out after three seconds also without that answer, and when the page goes. The one before
 * is taken back by its signal then. Without a clock no two of them are ever under way.
 */
export function newestInTurn<Choice>(
  send: (choice: Choice, signal: AbortSignal) => Promise<unknown>,
  clock?: Pick<Clock, "after">,
) {
  let next: { choice: Choice } | null = null;
  let underWay: { signIn: AbortSignal; end: Promise<void> } | null = null;
  /** Ends the turn of the one under way, if another one waits. */
  let overtake = (): void => {};

  async function sendAll(signIn: AbortSignal): Promise<void> {
    let last: Promise<unknown> | null = null;
    while (next && !signIn.aborted) {
      const turn = new AbortController();
      last = send(next.choice, turn.signal);
      next = null;
      const overtaken = new Promise<void>((resolve) => {
        overtake = () => {
          if (next) resolve();
        };
        if (clock) window.addEventListener("pagehide", overtake, { signal: turn.signal });
      });
      await Promise.race([last.catch(() => undefined), overtaken]);
      turn.abort();
    }
    if (underWay?.signIn === signIn) underWay = null;
    await last;
  }

  return (choice: Choice): Promise<void> => {
    const signIn = signInSignal();
    next = { choice };
    if (underWay?.signIn !== signIn) underWay = { signIn, end: sendAll(signIn) };
    else clock?.after(PATIENCE_MS, overtake);
    return underWay.end;
  };
}
