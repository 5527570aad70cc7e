import { attempt } from "./attempt";

interface Shown<Key> {
  /** The keys of the requests that run now. */
  showRunning: (running: ReadonlySet<Key>) => void;
  /** Null when another attempt begins. */
  showError: (error: string | null, key: Key) => void;
}

type Work<Answer> = Omit<Parameters<typeof attempt<Answer>>[1], "show" | "isCurrent">;

/**
 * For a page with many things to change, each of which has a key: while its request runs, a second
 * press does nothing, and all others go on. Resolves to whether the service has done it, and to
 * undefined when nothing was asked.
 */
export function attemptsByKey<Key>({ showRunning, showError }: Shown<Key>) {
  const running = new Set<Key>();

  return async <Answer>(
    key: Key,
    request: () => Promise<Answer>,
    work: Work<Answer>,
  ): Promise<boolean | undefined> => {
    if (running.has(key)) return undefined;
    return attempt(request, {
      ...work,
      show({ busy, error }) {
        if (busy) running.add(key);
        else running.delete(key);
        showRunning(new Set(running));
        // The end of one request says nothing about the failure of another.
        if (busy || error !== null) showError(error, key);
      },
    });
  };
}
