import type { Clock } from "../clock";
import type { Id } from "../records";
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

interface Removal<Kept> {
  remove: () => Promise<unknown>;
  list: () => Promise<readonly Kept[]>;
  isMeant: (one: Kept) => boolean;
}

/** Takes something out of a list. Without an answer the list tells whether it is gone. */
export async function removeOnce<Kept>(
  { remove, list, isMeant }: Removal<Kept>,
  clock?: Pick<Clock, "after">,
): Promise<void> {
  await sendOnce({ send: remove, isDone: async () => !(await list()).some(isMeant) }, clock);
}
