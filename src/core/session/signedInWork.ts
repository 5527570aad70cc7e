import type { Gateway } from "../gateway/listenTo";
import type { Id } from "../records";
import { followAccountEvents } from "./accountEvents";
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
    loadRecognizedGames();
    const ends = [
      followAccountEvents(gateway, session, userId),
      reportActivity(),
      refreshOnFocus(),
      configureGameDetection(),
      reportGame(),
    ];
    return () => ends.forEach((end) => end());
  };
}

/** Loads the user again when somebody comes back to the page. */
function createFocusRefresh(refreshUser: () => Promise<void>): () => () => void {
  const isDue = atMostEvery(15_000);
  const refresh = () => {
    if (isDue()) {
      void refreshUser();
    }
  };
  const refreshWhenVisible = () => {
    if (document.visibilityState === "visible") {
      refresh();
    }
  };
  return () => {
    window.addEventListener("focus", refresh);
    document.addEventListener("visibilitychange", refreshWhenVisible);
    return () => {
      window.removeEventListener("focus", refresh);
      document.removeEventListener("visibilitychange", refreshWhenVisible);
    };
  };
}

const INPUTS = ["mousemove", "mousedown", "keydown", "touchstart", "scroll"];

/**
 * Tells the service that the user is active. Nothing is sent while the gateway is disconnected: it would keep
 * the report and send it later, when it may no longer be true.
 */
function createActivityReport(gateway: Gateway): () => () => void {
  const isDue = atMostEvery(15_000);
  const report = () => {
    if (isDue() && gateway.connected) {
      gateway.emit("presence.activity");
    }
  };
  return () => {
    report();
    gateway.on("connect", report);
    for (const input of INPUTS) {
      window.addEventListener(input, report, { passive: true });
    }
    return () => {
      gateway.off("connect", report);
      for (const input of INPUTS) {
        window.removeEventListener(input, report);
      }
    };
  };
}

/** Returns a function that gives true at most once in the given time, and false in between. */
function atMostEvery(milliseconds: number): () => boolean {
  let last = 0;
  return () => {
    const now = Date.now();
    if (Math.abs(now - last) < milliseconds) {
      return false;
    }
    last = now;
    return true;
  };
}
