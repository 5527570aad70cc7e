import { toId } from "../recordFields";
import type { AuthUser, Id } from "../records";

/** The part of the session's store that tells who is signed in. */
export interface SessionSource {
  getState: () => { user: AuthUser | null };
  subscribe: (listener: () => void) => () => void;
}

/** Calls `start` for each user who signs in, and the function that it returned when this user signs out. */
export function whileSignedIn(
  session: SessionSource,
  start: (userId: Id) => () => void,
): () => void {
  let userId: Id | null = null;
  let end: (() => void) | null = null;
  const follow = () => {
    const next = toId(session.getState().user?.id);
    if (next !== userId) {
      userId = next;
      end?.();
      end = next === null ? null : start(next);
    }
  };
  const unsubscribe = session.subscribe(follow);
  follow();
  return () => {
    unsubscribe();
    end?.();
  };
}
