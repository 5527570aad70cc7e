/*
 * Lists the requests for games by status, settles them by approval or rejection, and lists, adds,
 * changes and deletes the recognised games themselves. Nothing is kept between calls, and those
 * that change something resolve to nothing, so a caller reads the list again to show the result.
 */
import type { GameRequest, Id, RecognizedGame } from "../records";
import { apiClient } from "./apiClient";

export type GameRequestFilter = GameRequest["status"] | "all";

export async function getGameRequests(status: GameRequestFilter): Promise<GameRequest[]> {
  const params = { status };
  // A null body becomes an empty list, so callers can loop over the result unchecked.
  return (await apiClient.get<GameRequest[] | null>("/admin/game-requests", { params })).data || [];
}

interface Approval {
  exe: string;
  name: string;
  /** Left out when empty, like the note. */
  steamUrl?: string;
  note?: string;
}

export async function approveGameRequest(id: Id, approval: Approval): Promise<void> {
  await apiClient.post(`/admin/game-requests/${id}/approve`, approval);
}

export async function rejectGameRequest(id: Id, note: string | undefined): Promise<void> {
  // An undefined note drops out of the JSON, which leaves an empty object as the body.
  await apiClient.post(`/admin/game-requests/${id}/reject`, { note });
}

/** All of them, also those that are switched off. */
export async function getAllGames(): Promise<RecognizedGame[]> {
  return (await apiClient.get<RecognizedGame[] | null>("/admin/games")).data || [];
}

export async function addGame(game: Pick<Approval, "exe" | "name" | "steamUrl">): Promise<void> {
  await apiClient.post("/admin/games", game);
}

/** Null takes the link away. */
export async function updateGame(
  id: Id,
  game: { name: string; exe: string; steamUrl: string | null },
): Promise<void> {
  await apiClient.patch(`/admin/games/${id}`, game);
}

export async function deleteGame(id: Id): Promise<void> {
  await apiClient.delete(`/admin/games/${id}`);
}
