import type { IncomingMessage } from "node:http";
import type { Context } from "hono";
import type { Id } from "../../src/core/records";
import { refuse, Refusal } from "./refusal";
import { inMemory, type Service } from "./service";
import { MINUTE_MS } from "./time";

const MOST_AT_ONCE = 5;
/** A large file on a slow line takes as long as it takes. */
const LONGEST_SILENCE_MS = MINUTE_MS;
const PIECE = 64 * 1024;

type Bytes = Buffer<ArrayBuffer>;

/** How many files and pictures are just coming from each user. */
const coming = inMemory(() => new Map<Id, number>());

/** What a request carries, cut at marks while it comes: as a whole, a long one would hold everybody. */
export class Body {
  isOver = false;
  readonly #pieces: AsyncGenerator<Bytes>;
  #rest: Bytes;
  #wordsLeft: number;

  /** The limits, in bytes, are those of the whole and of all texts in it. It is read as if it began with `start`. */
  constructor(context: Context, longest: number, longestWords: number, start = "") {
    this.#pieces = piecesOf(context, longest);
    this.#wordsLeft = longestWords;
    this.#rest = Buffer.from(start);
  }

  /** What comes before a mark, or before the end. The next one goes on behind the mark. */
  async *upTo(mark: string): AsyncGenerator<Bytes> {
    for (;;) {
      const place = this.#rest.indexOf(mark);
      // The mark itself may have come in part.
      const length = place < 0 ? Math.max(0, this.#rest.length - mark.length + 1) : place;
      const piece = this.#rest.subarray(0, length);
      this.#rest = this.#rest.subarray(place < 0 ? length : length + mark.length);
      if (piece.length > 0) yield piece;
      if (place >= 0) return;
      const next = await this.#pieces.next();
      if (next.done) break;
      this.#rest = Buffer.concat([this.#rest, next.value]);
    }
    this.isOver = true;
    yield this.#rest;
  }

  async textUpTo(mark: string): Promise<string> {
    const pieces: Bytes[] = [];
    this.#wordsLeft -= mark.length;
    for await (const piece of this.upTo(mark)) {
      this.#wordsLeft -= piece.length;
      if (this.#wordsLeft < 0) throw refuse.tooLarge();
      pieces.push(piece);
    }
    return String(Buffer.concat(pieces));
  }

  /** Comes last in any case. */
  async close(): Promise<void> {
    await this.#pieces.return(undefined);
  }
}

/** What a request carries, as it comes. */
export async function* piecesOf(context: Context, longest: number): AsyncGenerator<Bytes> {
  if (Number(context.req.header("content-length")) > longest) throw refuse.tooLarge();
  const { incoming } = context.env as { incoming: IncomingMessage };
  incoming.setTimeout(LONGEST_SILENCE_MS);
  let length = 0;
  try {
    const pieces = incoming.iterator({ destroyOnReturn: false }) as AsyncIterable<Bytes>;
    for await (const piece of joined(pieces)) {
      length += piece.length;
      if (length > longest) throw refuse.tooLarge();
      yield piece;
    }
  } catch (error) {
    // The sender has gone, and hears nothing of it.
    throw error instanceof Refusal ? error : refuse.input();
  } finally {
    incoming.setTimeout(0);
    // A browser hears a refusal only when all that it sends was taken.
    incoming.resume();
  }
}

/** Somebody may send byte by byte, and whatever is kept or made of a piece takes hundreds of bytes by itself. */
async function* joined(pieces: AsyncIterable<Bytes>): AsyncGenerator<Bytes> {
  let whole = Buffer.alloc(PIECE);
  let length = 0;
  for await (const piece of pieces) {
    for (let taken = 0; taken < piece.length;) {
      const copied = piece.copy(whole, length, taken);
      taken += copied;
      length += copied;
      if (length < PIECE) continue;
      yield whole;
      whole = Buffer.alloc(PIECE);
      length = 0;
    }
  }
  yield whole.subarray(0, length);
}

/** In one piece a long one would hold everybody while it is copied. */
export async function blobOf(pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<Blob> {
  const parts: Blob[] = [];
  for await (const piece of pieces) parts.push(new Blob([piece]));
  return new Blob(parts);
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
