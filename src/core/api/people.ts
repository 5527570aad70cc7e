import type { Id, UserProfile } from "../records";
import { apiClient } from "./apiClient";

export async function getUserProfile(userId: Id): Promise<UserProfile> {
  return (await apiClient.get<UserProfile>(`/users/${userId}`)).data;
}

/** How many friends and guilds somebody has in all. */
export interface UserTotals {
  totalFriendsCount?: number | null;
  totalGuildsCount?: number | null;
}

export async function getUserTotals(userId: Id): Promise<UserTotals> {
  return (await apiClient.get<UserTotals>(`/users/${userId}/mutuals`)).data;
}
