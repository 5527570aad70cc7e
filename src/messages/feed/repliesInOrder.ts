import type { LiveChange } from "./liveChanges";

export interface Reply<T> {
  content: T;
  /** What happened since it was asked for: the reply may be older. */
  since: readonly LiveChange[];
  /** Nothing of the kind has been asked for again. */
  isLatest: boolean;
}

export interface Replies<T> {
  await: (request: Promise<T>) => Promise<void>;
  note: (change: LiveChange) => void;
  /** What is under way counts no more. */
  forget: () => void;
}

/** Replies of one kind, which may overtake each other: none counts after a later one. */
export function repliesInOrder<T>(
  take: (reply: Reply<T>) => void,
  fail: (error: unknown) => void,
): Replies<T> {
  let asked = 0;
  let taken = 0;
  const underWay = new Set<LiveChange[]>();
  return {
    async await(request) {
      const turn = (asked += 1);
      const since: LiveChange[] = [];
      underWay.add(since);
      await request.then(
        (content) => {
          underWay.delete(since);
          if (turn <= taken) return;
          taken = turn;
          take({ content, since, isLatest: turn === asked });
        },
        (error: unknown) => {
          underWay.delete(since);
          if (turn === asked && turn > taken) fail(error);
        },
      );
    },
    note(change) {
      for (const since of underWay) since.push(change);
    },
    forget: () => void (taken = asked),
  };
}
