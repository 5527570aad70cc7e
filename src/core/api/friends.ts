import { listOf, toId } from "../recordFields";
import type { FriendRequest, Id, UserSummary } from "../records";
import { apiClient } from "./apiClient";
import { sendOnce } from "./sendOnce";

export async function getFriends(): Promise<UserSummary[]> {
  return listOf((await apiClient.get<UserSummary[] | null>("/friends/list")).data);
}

/** Those that wait for the user's answer. */
export async function getIncomingFriendRequests(): Promise<FriendRequest[]> {
  return listOf((await apiClient.get<FriendRequest[] | null>("/friends/incoming")).data);
}

/** Those that the user has made. */
export async function getOutgoingFriendRequests(): Promise<FriendRequest[]> {
  return listOf((await apiClient.get<FriendRequest[] | null>("/friends/outgoing")).data);
}

/**
 * Gives the id of the new request, or null when the service names none. Without an answer the user's own
 * requests tell whether it was made.
 */
export async function sendFriendRequest(username: string): Promise<Id | null> {
  let found: FriendRequest | undefined;
  const reply = await sendOnce({
    send: () => apiClient.post<{ id?: Id } | null>("/friends/request", { username }),
    async isDone() {
      found = (await getOutgoingFriendRequests()).find(({ toUser }) => isNamed(toUser, username));
      return found !== undefined;
    },
  });
  return toId((reply ? reply.data : found)?.id);
}

function isNamed(user: UserSummary, name: string): boolean {
  return user.username.toLowerCase() === name.trim().toLowerCase();
}

export async function acceptFriendRequest(requestId: Id): Promise<void> {
  await apiClient.post(`/friends/accept/${requestId}`);
}

export async function rejectFriendRequest(requestId: Id): Promise<void> {
  await apiClient.post(`/friends/reject/${requestId}`);
}

export async function removeFriend(userId: Id): Promise<void> {
  await apiClient.delete(`/friends/${userId}`);
}

/** Ends the friendship too. The blocked user can't send requests, messages or calls any more. */
export async function blockUser(userId: Id): Promise<void> {
  await apiClient.post(`/friends/block/${userId}`);
}
