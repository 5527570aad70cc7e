import type { StoreApi } from "zustand";
import type { Id } from "../records";
import type { AuthContextValue } from "./AuthProvider";

type Session = StoreApi<AuthContextValue>;

/**
 * For stores that outlive the page that shows them, since a purchase in them goes on: whoever comes back
 * finds it still running. They end with the sign-in, and the next one gets new ones.
 */
export function keptForUser<T>(create: (session: Session) => T): (session: Session) => T {
  let kept: { session: Session; userId: Id | undefined; stores: T } | null = null;
  return (session) => {
    const userId = session.getState().user?.id;
    if (kept?.session === session && kept.userId === userId) return kept.stores;
    const made = { session, userId, stores: create(session) };
    kept = made;
    const endFollowing = session.subscribe(({ user }) => {
      if (user?.id === userId) return;
      endFollowing();
      if (kept === made) kept = null;
    });
    return made.stores;
  };
}
