import type { MiddlewareHandler } from "hono";
import type { Service } from "./service";
import { MINUTE_MS } from "./time";

/** Longer than any browser goes on with a broken connection. */
const KNOWN_FOR_MS = 10 * MINUTE_MS;

interface Known {
  until: number;
  /** Null when it was refused: then nothing has been done, and the next one counts. */
  answer: Promise<Response | null>;
}

/**
 * Browsers repeat by themselves what was sent into a connection that broke. A request with a key that was answered
 * before, or is being answered now, gets that first answer, and is not carried out again.
 */
export function answerOnce(service: Service): MiddlewareHandler {
  const known = new Map<string, Known>();

  return async (context, next) => {
    const key = context.req.query("requestKey");
    if (!key) return next();
    const now = service.now();
    for (const [old, { until }] of known) {
      if (until > now) break;
      known.delete(old);
    }
    const request = `${context.req.method} ${context.req.path} ${key}`;
    const first = await known.get(request)?.answer;
    if (first) return first.clone();

    let settle!: (answer: Response | null) => void;
    const answer = new Promise<Response | null>((resolve) => (settle = resolve));
    known.set(request, { until: now + KNOWN_FOR_MS, answer });
    try {
      await next();
    } finally {
      const isDone = context.res.ok;
      settle(isDone ? context.res.clone() : null);
      if (!isDone) known.delete(request);
    }
    return undefined;
  };
}
