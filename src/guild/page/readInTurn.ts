import { clamp } from "../../core/clamp";
import type { Clock } from "../../core/clock";

const LEAST_REST_MS = 1000;
/** A computer that has slept meanwhile counts the sleep too. */
const LONGEST_REST_MS = 30_000;

/**
 * For a long list that events ask for without end. One reading runs at a time and is shown when it comes, however
 * much has been told meanwhile: that is one reading more, after a rest as long as the last one took. Who is
 * `isAwaited` doesn't wait for the rest. Resolves when everything is read that had happened by then.
 */
export function readInTurn(
  read: () => Promise<void>,
  { now, after }: Pick<Clock, "now" | "after">,
): (isAwaited: boolean) => Promise<void> {
  /** Until the last reading has come and its rest is over. */
  let turn: Promise<void> | null = null;
  let next: Promise<void> | null = null;
  let isHurried = false;
  let endRest = (): void => {};

  async function rest(milliseconds: number): Promise<void> {
    if (isHurried) return;
    await new Promise<void>((goOn) => {
      endRest = goOn;
      after(milliseconds, goOn);
    });
  }

  function begin(): Promise<void> {
    const begunAt = now();
    isHurried = false;
    const reading = read();
    turn = reading
      .then(() => rest(clamp(now() - begunAt, LEAST_REST_MS, LONGEST_REST_MS)))
      .then(() => void (turn = null));
    return reading;
  }

  return (isAwaited) => {
    if (!turn) return begin();
    if (isAwaited) {
      isHurried = true;
      endRest();
    }
    next ??= turn.then(() => {
      next = null;
      return begin();
    });
    return next;
  };
}
