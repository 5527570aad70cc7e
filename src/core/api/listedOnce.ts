import type { Clock } from "../clock";
import type { Id } from "../records";
import { refusalStatus } from "./refusal";
import { sendOnce } from "./sendOnce";

interface Listed {
  id: Id;
}

interface Creation<Made> {
  create: () => Promise<Made>;
  /** Reads the list in which it will stand. */
  list: () => Promise<readonly Made[]>;
  /** Those that there were before. */
  known: readonly Listed[];
  isMeant: (one: Made) => boolean;
}

/**
 * Makes what a list will show. Without an answer the list tells: what was not there before, and is as it was
 * asked for, is the one. Fails as `sendOnce` does.
 */
export async function createOnce<Made extends Listed>(
  { create, list, known, isMeant }: Creation<Made>,
  clock?: Pick<Clock, "after">,
): Promise<Made> {
  const before = new Set(known.map(({ id }) => id));
  let found: Made | undefined;
  const isDone = async (): Promise<boolean> => {
    found = (await list()).find((one) => !before.has(one.id) && isMeant(one));
    return found !== undefined;
  };
  return (await sendOnce({ send: create, isDone }, clock)) ?? found!;
}

interface Addition<Made> {
  add: () => Promise<unknown>;
  list: () => Promise<readonly Made[]>;
  isMeant: (one: Made) => boolean;
}

/** The same where the service's answer doesn't hold what was made; reads first what there is. */
export async function addOnce<Made extends Listed>(
  { add, list, isMeant }: Addition<Made>,
  clock?: Pick<Clock, "after">,
): Promise<void> {
  const before = new Set((await list()).map(({ id }) => id));
  const isDone = async (): Promise<boolean> =>
    (await list()).some((one) => !before.has(one.id) && isMeant(one));
  await sendOnce({ send: add, isDone }, clock);
}

/** Takes something away for good. Without an answer it is asked for again, and what isn't found any more is gone. */
export async function removeOnce(
  remove: () => Promise<unknown>,
  clock?: Pick<Clock, "after">,
): Promise<void> {
  const isDone = async (): Promise<boolean> => {
    try {
      await remove();
    } catch (failure) {
      if (refusalStatus(failure) !== 404) throw failure;
    }
    return true;
  };
  await sendOnce({ send: remove, isDone }, clock);
}
