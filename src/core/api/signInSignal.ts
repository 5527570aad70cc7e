/**
 * A browser sends the cookies of whoever is signed in at that moment. What was asked for before must not be asked
 * again in his name, and a renewal of the session that is answered late would take his cookies from him.
 */
let current = new AbortController();

/** Aborted when the sign-in ends for which something is asked now, and when the next one begins. */
export const signInSignal = (): AbortSignal => current.signal;

export function endSignInSignal(): void {
  current.abort();
  current = new AbortController();
}

/** Aborted with the first of them. Not all browsers have `AbortSignal.any` yet. */
export function firstOf(...signals: readonly (AbortSignal | undefined)[]): AbortSignal {
  const ending = new AbortController();
  const end = (): void => ending.abort();
  for (const signal of signals) {
    if (signal?.aborted) end();
    signal?.addEventListener("abort", end, { signal: ending.signal });
  }
  return ending.signal;
}
