import { listOf } from "../recordFields";
import type { Id, UserSummary } from "../records";
import { apiClient } from "./apiClient";

export async function getFriends(): Promise<UserSummary[]> {
  return listOf((await apiClient.get<UserSummary[] | null>("/friends/list")).data);
}

export async function acceptFriendRequest(requestId: Id): Promise<void> {
  await apiClient.post(`/friends/accept/${requestId}`);
}

export async function rejectFriendRequest(requestId: Id): Promise<void> {
  await apiClient.post(`/friends/reject/${requestId}`);
}
