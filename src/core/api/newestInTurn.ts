import { signInSignal } from "./signInSignal";

/**
 * For what is chosen again before the service has answered. One choice goes out at a time, and after it the newest of
 * those made meanwhile, so that the last one is also the last to arrive. All of them end as that one does.
 */
export function newestInTurn<Choice>(send: (choice: Choice) => Promise<unknown>) {
  let next: { choice: Choice } | null = null;
  let underWay: { signIn: AbortSignal; end: Promise<void> } | null = null;

  async function sendAll(signIn: AbortSignal): Promise<void> {
    let last: Promise<unknown> | null = null;
    while (next && !signIn.aborted) {
      last = send(next.choice);
      next = null;
      await last.catch(() => undefined);
    }
    if (underWay?.signIn === signIn) underWay = null;
    await last;
  }

  return (choice: Choice): Promise<void> => {
    const signIn = signInSignal();
    next = { choice };
    if (underWay?.signIn !== signIn) underWay = { signIn, end: sendAll(signIn) };
    return underWay.end;
  };
}
