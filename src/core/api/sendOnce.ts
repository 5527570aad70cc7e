import { pageClock } from "../clock";
import type { Clock } from "../clock";
import { isRefused } from "./refusal";

const ASK_AGAIN_MS = 3000;

interface Errand<Reply> {
  send: () => Promise<Reply>;
  /** Reads the account and tells whether it has happened. */
  isDone: () => Promise<boolean>;
}

/**
 * Sends what must not happen twice, such as a purchase. Without an answer it may have happened all the same:
 * then the account is read until the service tells, so that nobody can press again before that is known.
 * Resolves to null when it had happened without an answer.
 */
export async function sendOnce<Reply>(
  { send, isDone }: Errand<Reply>,
  { after }: Pick<Clock, "after"> = pageClock,
): Promise<Reply | null> {
  try {
    return await send();
  } catch (failure) {
    if (isRefused(failure) || !(await untilAnswered(isDone, after))) throw failure;
    return null;
  }
}

/** For a question whose answer decides what shows: silence is none. Fails only with a refusal. */
export async function untilAnswered<T>(
  ask: () => Promise<T>,
  after: Clock["after"] = pageClock.after,
): Promise<T> {
  for (;;) {
    try {
      return await ask();
    } catch (failure) {
      if (isRefused(failure)) throw failure;
      await new Promise<void>((goOn) => void after(ASK_AGAIN_MS, goOn));
    }
  }
}
