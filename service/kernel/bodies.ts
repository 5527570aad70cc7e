import type { Context } from "hono";
import { bodyLimit } from "hono/body-limit";
import type { Id } from "../../src/core/records";
import { refuse } from "./refusal";
import { inMemory, type Service } from "./service";

/** Far more than any form holds; only what carries files and pictures is longer. */
export const WORDS_LIMIT = 1_000_000;
const MOST_AT_ONCE = 5;

/** How many files and pictures are just coming from each user. */
const coming = inMemory(() => new Map<Id, number>());

/** To be called before a body is read: what is too long never gets into memory. */
export async function limitBody(context: Context, longest: number): Promise<void> {
  // A body that was looked at and not read to its end would keep the next request on its connection waiting.
  if (Number(context.req.header("content-length")) > longest) throw refuse.tooLarge();
  const onError = (): never => {
    throw refuse.tooLarge();
  };
  await bodyLimit({ maxSize: longest, onError })(context, async () => {});
}

/** Files and pictures take several times their length in memory, so nobody sends more than a few at a time. */
export async function readLarge<T>(
  service: Service,
  userId: Id,
  read: () => Promise<T>,
): Promise<T> {
  const counts = coming(service);
  const count = counts.get(userId) ?? 0;
  if (count >= MOST_AT_ONCE) throw refuse.conflict("Дождитесь, пока загрузятся другие файлы.");
  counts.set(userId, count + 1);
  try {
    return await read();
  } finally {
    counts.set(userId, counts.get(userId)! - 1);
  }
}
