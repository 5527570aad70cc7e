import type { Context } from "hono";
import { bodyLimit } from "hono/body-limit";
import { refuse } from "./refusal";

/** Far more than any form holds; only what carries files and pictures is longer. */
export const WORDS_LIMIT = 1_000_000;

/** To be called before a body is read: what is too long never gets into memory. */
export async function limitBody(context: Context, longest: number): Promise<void> {
  // A body that was looked at and not read to its end would keep the next request on its connection waiting.
  if (Number(context.req.header("content-length")) > longest) throw refuse.tooLarge();
  const onError = (): never => {
    throw refuse.tooLarge();
  };
  await bodyLimit({ maxSize: longest, onError })(context, async () => {});
}
