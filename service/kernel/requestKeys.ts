import type { Context } from "hono";
import type { SignedInCaller } from "../accounts/sessions";
import { hashOf } from "../accounts/tokens";
import { inMemory, type Service } from "./service";
import { DAY_MS } from "./time";

/** A computer that fell asleep in the middle of a purchase sends it once more when it wakes. */
const KNOWN_FOR_MS = DAY_MS;
const MOST_KNOWN = 10_000;
/**
 * In characters: what a purchase answers is at most the progress of an account. Whole lists would fill the memory, as
 * the reports do that come back for each letter of a moderator's note.
 */
const LONGEST_KNOWN = 20_000;

interface Known {
  until: number;
  /** Null when it was refused: then nothing has been done, and the next one counts. */
  answer: Promise<Response | null>;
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
  for (const [old, { until }] of known) {
    if (until > now && known.size < MOST_KNOWN) break;
    known.delete(old);
  }
  const request = hashOf(JSON.stringify([method, path, key, sender]));
  const earlier = known.get(request);
  const first = earlier && (await earlier.answer);
  if (first) return first.clone();

  const answered = answer();
  const kept = answered.then(copyOf, () => null);
  known.set(request, { until: now + KNOWN_FOR_MS, answer: kept });
  if (!(await kept)) known.delete(request);
  return answered;
}

async function copyOf(answer: Response): Promise<Response | null> {
  const copy = answer.clone();
  return (await answer.clone().text()).length > LONGEST_KNOWN ? null : copy;
}
