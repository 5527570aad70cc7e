import { apiClient } from "../api/apiClient";
import type { PresenceActivity, RecognizedGame } from "../records";
import { announceGameActivityUpdate, gameActivitySettings } from "./gameActivitySettings";

/** The games that the service knows: what the desktop shell may report, and where their pages are. */

export function getRecognizedGames(): Promise<{ data: RecognizedGame[] }> {
  return apiClient.get<RecognizedGame[]>("/games");
}

let knownGames: readonly RecognizedGame[] = [];

export function saveRecognizedMeta(games: readonly RecognizedGame[]): void {
  knownGames = games;
}

/** Hands the games to the desktop shell, through the stored settings, and keeps their pages. */
export function syncRecognizedStorage(games: readonly RecognizedGame[]): void {
  const lines = games
    .filter(({ active }) => active !== false)
    .map(({ exe, name }) => [exe?.trim(), name?.trim()])
    .filter(([exe, name]) => exe && name)
    .map((game) => game.join("|"));
  gameActivitySettings.recognized.write(lines.join("\n"));
  saveRecognizedMeta(games);
  announceGameActivityUpdate();
}

/** The store page of the game that somebody plays, when the service knows one. */
export function resolveActivitySteamUrl(
  activity: PresenceActivity | null | undefined,
): string | null {
  const played = [activity?.application, activity?.name].map((name) => name?.trim().toLowerCase());
  const game = knownGames.find(({ exe, name }) =>
    [exe, name].some((known) => known && played.includes(known.trim().toLowerCase())),
  );
  // Users propose these addresses, so they may be anything.
  return game?.steamUrl && /^https:\/\//i.test(game.steamUrl) ? game.steamUrl : null;
}
