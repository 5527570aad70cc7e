import type { Context } from "hono";
import type { SignedInCaller } from "../accounts/sessions";
import { hashOf } from "../accounts/tokens";
import { inMemory, type Service } from "./service";
import { DAY_MS } from "./time";

/** A computer that fell asleep in the middle of a purchase sends it once more when it wakes. */
const KNOWN_FOR_MS = DAY_MS;
const MOST_KNOWN = 10_000;
/** In characters, of all answers: the oldest make room. */
const MOST_KEPT = 50_000_000;
/**
 * In characters, but for what was posted: the rest may as well be done twice. Whole lists would take the others' room,
 * as the reports do that come back for each letter of a moderator's note.
 */
const LONGEST_KEPT = 20_000;

interface Known {
  until: number;
  /** Null when it was refused: then nothing has been done, and the next one counts. */
  answer: Promise<Answer | null>;
  length: number;
}

/** Of the web server's own answers each takes 9 kB. */
interface Answer {
  status: number;
  headers: [string, string][];
  text: string;
}

const answers = inMemory(() => new Map<string, Known>());

/**
 * Browsers repeat by themselves what was sent into a connection that broke. A change with a key that was answered
 * before, or is being answered now, gets that first answer, and is not carried out again. Keys can be guessed and
 * read along, so they belong to the session, and without one to who sends the very same body, passwords included.
 */
export async function answerOnce(
  service: Service,
  context: Context,
  { session }: Partial<SignedInCaller>,
  body: unknown,
  answer: () => Promise<Response>,
): Promise<Response> {
  const { method, path } = context.req;
  const key = context.req.query("requestKey");
  const sender = session?.id ?? body;
  if (!key || sender === undefined) return answer();

  const known = answers(service);
  const now = service.now();
  let length = 0;
  for (const one of known.values()) length += one.length;
  for (const [old, one] of known) {
    if (one.until > now && known.size < MOST_KNOWN && length < MOST_KEPT) break;
    known.delete(old);
    length -= one.length;
  }
  const request = hashOf(JSON.stringify([method, path, key, sender]));
  const first = await known.get(request)?.answer;
  if (first) return new Response(first.text || null, first);

  const answered = answer();
  const entry: Known = {
    until: now + KNOWN_FOR_MS,
    answer: answered.then(copyOf, () => null),
    length: 0,
  };
  known.set(request, entry);
  const kept = await entry.answer;
  entry.length = kept?.text.length ?? 0;
  if (!kept || (method !== "POST" && entry.length > LONGEST_KEPT)) known.delete(request);
  return answered;
}

async function copyOf(answer: Response): Promise<Answer> {
  const { status, headers } = answer;
  return { status, headers: [...headers], text: await answer.clone().text() };
}
