import { pageClock } from "../clock";
import type { Clock } from "../clock";
import { isRefused } from "./refusal";
import { signInSignal } from "./signInSignal";

const ASK_AGAIN_MS = 3000;
/** Whoever waits any longer is told that nobody knows. */
const LOOK_FOR_MS = 30_000;

interface Errand<Reply> {
  send: () => Promise<Reply>;
  /**
   * Reads the list or the record and tells whether it has happened. Only what nobody else can have brought about
   * proves it: a balance changes for other reasons too. Null where nothing can tell.
   */
  isDone: () => Promise<boolean | null>;
}

/** The service was asked afterwards: it has not happened, and can be tried again. */
export class NotDone extends Error {
  constructor() {
    super("The request was lost.");
    this.name = "NotDone";
  }
}

/**
 * Sends what must not happen twice, such as a purchase or a new server. Without an answer it may have happened
 * all the same: then the service is looked at, so that nobody can press again before that is known. Resolves to
 * null when it had happened without an answer. Fails with the refusal, with `NotDone`, or, when no look was
 * answered either, with the first failure: then nobody knows.
 */
export async function sendOnce<Reply>(
  { send, isDone }: Errand<Reply>,
  { after }: Pick<Clock, "after"> = pageClock,
): Promise<Reply | null> {
  const reply = send();
  // Taken only now, since a registration ends the sign-in of before itself, as does the look for its account.
  const signIn = signInSignal();
  try {
    return await reply;
  } catch (failure) {
    if (isRefused(failure)) throw failure;
    const hasHappened = await look(isDone, after, signIn);
    if (hasHappened === null) throw failure;
    if (!hasHappened) throw new NotDone();
    return null;
  }
}

/** Never in the name of whoever signs in next. */
async function look(
  isDone: Errand<unknown>["isDone"],
  after: Clock["after"],
  signIn: AbortSignal,
): Promise<boolean | null> {
  let isOver = false;
  const end = new Promise<null>((resolve) => {
    after(LOOK_FOR_MS, () => {
      isOver = true;
      resolve(null);
    });
  });
  return Promise.race([end, lookUntil(() => isOver, isDone, after, signIn)]);
}

async function lookUntil(
  isOver: () => boolean,
  isDone: Errand<unknown>["isDone"],
  after: Clock["after"],
  signIn: AbortSignal,
): Promise<boolean | null> {
  let current = signIn;
  let wasMissing = false;
  while (!isOver() && !current.aborted) {
    try {
      const answer = isDone();
      current = signInSignal();
      const hasHappened = await answer;
      if (hasHappened !== false) return hasHappened;
      // The service may still be at work on the first request: only the second no counts.
      if (wasMissing) return false;
      wasMissing = true;
    } catch (failure) {
      if (isRefused(failure)) return null;
    }
    await pause(after);
  }
  return null;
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
      await pause(after);
    }
  }
}

function pause(after: Clock["after"]): Promise<void> {
  return new Promise((goOn) => void after(ASK_AGAIN_MS, goOn));
}
