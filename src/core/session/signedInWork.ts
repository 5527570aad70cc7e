import type { Gateway } from "../gateway/listenTo";
import type { Id } from "../records";
import { followAccountEvents } from "./accountEvents";
import { createActivityReport } from "./activityReport";
import { createFocusRefresh } from "./focusRefresh";
import { configureGameDetection, createGameReport, loadRecognizedGames } from "./gameDetection";
import type { SessionStore } from "./sessionStore";

/** What the session does while a user is signed in. Its time limits go on across a sign-out. */
export function createSignedInWork(
  session: SessionStore,
  gateway: Gateway,
): (userId: Id) => () => void {
  const reportActivity = createActivityReport(gateway);
  const refreshOnFocus = createFocusRefresh(session.getState().refreshUser);
  const reportGame = createGameReport(gateway);
  return (userId) => {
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
