/*
 * Sends a user's request for a game to the service and reads his own requests back, through
 * `listOf` because the body may be null.
 */
import { listOf } from "../recordFields";
import type { GameRequest } from "../records";
import { apiClient } from "./apiClient";

export interface NewGameRequest {
  name: string;
  note?: string;
  steamUrl?: string;
}

/** Asks the moderators to let a game be recognised. */
export async function submitGameRequest(request: NewGameRequest): Promise<void> {
  await apiClient.post("/games/requests", request);
}

export async function getMyGameRequests(): Promise<GameRequest[]> {
  return listOf((await apiClient.get<GameRequest[] | null>("/games/requests")).data);
}
