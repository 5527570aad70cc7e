import type { StoreApi } from "zustand/vanilla";
import type { Gateway } from "../gateway/listenTo";
import { toId } from "../recordFields";
import type { Id } from "../records";
import { followAccountEvents } from "./accountEvents";
import { createActivityReport } from "./activityReport";
import { createFocusRefresh } from "./focusRefresh";
import { configureGameDetection, createGameReport, loadRecognizedGames } from "./gameActivity";
import type { AuthContextValue, Session } from "./sessionStore";

/** Runs `start` for each user who signs in, and what it returned as soon as this user is gone. */
export function whileSignedIn(
  store: StoreApi<AuthContextValue>,
  start: (userId: Id) => () => void,
): () => void {
  let userId: Id | null = null;
  let end: (() => void) | null = null;
  const follow = ({ user }: AuthContextValue) => {
    const next = toId(user?.id);
    if (next !== userId) {
      userId = next;
      end?.();
      end = next === null ? null : start(next);
    }
  };
  const unsubscribe = store.subscribe(follow);
  follow(store.getState());
  return () => {
    unsubscribe();
    end?.();
  };
}

/** Everything that the session does while somebody is signed in; the throttles outlive a sign-out. */
export function createSignedInWork(
  session: Session,
  gateway: Gateway,
  connectSocket: () => void,
): (userId: Id) => () => void {
  const reportActivity = createActivityReport(gateway);
  const refreshOnFocus = createFocusRefresh(session.store.getState().refreshUser);
  const reportGame = createGameReport(gateway);
  return (userId) => {
    connectSocket();
    const ends = [
      followAccountEvents(gateway, session, userId),
      reportActivity(),
      refreshOnFocus(),
      configureGameDetection(),
      loadRecognizedGames(),
      reportGame(),
    ];
    return () => ends.forEach((end) => end());
  };
}
