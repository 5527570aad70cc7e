import { askShell, desktopShell } from "../desktopShell";
import type { Gateway } from "../gateway/listenTo";
import { listOf } from "../recordFields";
import type { PresenceActivity } from "../records";
import {
  onGameActivityUpdate,
  readGameActivityConfig,
  writeFirstRunDefaults,
} from "./gameActivitySettings";
import { getRecognizedGames, syncRecognizedStorage } from "./recognizedGames";
import { isSameActivity } from "./sameActivity";

/** Tells the desktop shell what counts as a game, now and after each change of the settings. */
export function configureGameDetection(): () => void {
  if (!desktopShell()?.setGameActivityConfig) {
    return () => {};
  }
  writeFirstRunDefaults();
  const configure = () => {
    void askShell((shell) => shell.setGameActivityConfig?.(readGameActivityConfig()));
  };
  configure();
  const endListening = onGameActivityUpdate(configure);
  window.addEventListener("storage", configure);
  return () => {
    endListening();
    window.removeEventListener("storage", configure);
  };
}

export function loadRecognizedGames(): void {
  getRecognizedGames().then(
    ({ data }) => syncRecognizedStorage(listOf(data)),
    () => {
      // The stored list from the last time is used.
    },
  );
}

/**
 * Passes the game that the desktop shell detects on to the service. The shell reports changes only, so it is
 * heard from the first sign-in on, also while nobody is signed in: a game may end then.
 */
export function createGameReport(gateway: Gateway): () => () => void {
  let activity: PresenceActivity | null | undefined;
  const report = () => {
    if (activity !== undefined && gateway.connected) {
      gateway.emit("presence.activity.set", { activity });
    }
  };
  let isListening = false;
  const listenToShell = () => {
    if (isListening) return;
    isListening = true;
    desktopShell()?.onGameActivity?.((detected) => {
      const next = detected?.activity ?? null;
      if (!isSameActivity(next, activity)) {
        activity = next;
        report();
      }
    });
  };
  return () => {
    listenToShell();
    gateway.on("connect", report);
    return () => {
      gateway.off("connect", report);
    };
  };
}
