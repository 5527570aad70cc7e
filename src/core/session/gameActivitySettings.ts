import type { GameActivityConfig } from "../desktopShell";
import { storedFlag, storedText } from "../storedPreference";
import { windowEvent } from "../windowEvent";

/** Programs that are often in the foreground but are no games, one a line. */
export const DEFAULT_GAME_ACTIVITY_BLOCKLIST = [
  "chrome.exe",
  "msedge.exe",
  "brave.exe",
  "opera.exe",
  "yandex.exe",
  "discord.exe",
  "discordcanary.exe",
  "telegram.exe",
].join("\n");

/** What the desktop shell may report as a game, as the account settings keep it. */
export const gameActivitySettings = {
  enabled: storedFlag("gameActivityEnabled", true),
  allowlist: storedText("gameActivityAllowlist"),
  auto: storedFlag("gameActivityAuto", true),
  blocklist: storedText("gameActivityBlocklist"),
  /** Lines of "exe|name". */
  recognized: storedText("gameActivityRecognized"),
  recognizedOnly: storedFlag("gameActivityRecognizedOnly", true),
};

/** Set once the defaults below were looked at. */
export const gameActivityBootstrap = storedText("gameActivityBootstrapV2");

/** The first is to be called after each change of the settings. */
export const [announceGameActivityUpdate, onGameActivityUpdate] =
  windowEvent("game-activity-update");

export function readGameActivityConfig(): GameActivityConfig {
  const { enabled, allowlist, auto, blocklist, recognized, recognizedOnly } = gameActivitySettings;
  return {
    enabled: enabled.read(),
    allowlist: allowlist.read(),
    auto: auto.read(),
    blocklist: blocklist.read(),
    recognized: recognized.read(),
    recognizedOnly: recognizedOnly.read(),
  };
}

/** Writes the defaults once, unless the user has changed any of the settings before. */
export function writeFirstRunDefaults(): void {
  if (gameActivityBootstrap.read()) {
    return;
  }
  const hasChoices = Object.values(gameActivitySettings).some(({ key }) =>
    storedText(key).read().trim(),
  );
  if (!hasChoices) {
    gameActivitySettings.enabled.write(true);
    gameActivitySettings.auto.write(true);
    gameActivitySettings.blocklist.write(DEFAULT_GAME_ACTIVITY_BLOCKLIST);
    gameActivitySettings.recognizedOnly.write(true);
  }
  gameActivityBootstrap.write("1");
}
