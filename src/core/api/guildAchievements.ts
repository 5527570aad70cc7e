/*
 * Manages a guild's achievements and who holds them. An achievement has to be created first, since
 * its id stands in the paths that award, revoke or delete it. Nothing is cached here, and those
 * three calls resolve to nothing, so a caller reads again to show the new state.
 */
import { listOf } from "../recordFields";
import type { GuildAchievement, GuildAward, Id } from "../records";
import { apiClient } from "./apiClient";

export async function getGuildAchievements(guildId: Id): Promise<GuildAchievement[]> {
  return (await apiClient.get<GuildAchievement[]>(`/guilds/${guildId}/achievements`)).data;
}

export interface NewGuildAchievement {
  title: string;
  description?: string;
  icon?: string;
  color?: string;
}

export async function createGuildAchievement(
  guildId: Id,
  payload: NewGuildAchievement,
): Promise<GuildAchievement> {
  return (await apiClient.post<GuildAchievement>(`/guilds/${guildId}/achievements`, payload)).data;
}

export async function deleteGuildAchievement(guildId: Id, achievementId: Id): Promise<void> {
  await apiClient.delete(`/guilds/${guildId}/achievements/${achievementId}`);
}

export async function awardGuildAchievement(
  guildId: Id,
  achievementId: Id,
  userId: Id,
): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/achievements/${achievementId}/award`, { userId });
}

export async function revokeGuildAchievement(
  guildId: Id,
  achievementId: Id,
  userId: Id,
): Promise<void> {
  // The user stands in the path here, while awarding names him in the body.
  await apiClient.delete(`/guilds/${guildId}/achievements/${achievementId}/award/${userId}`);
}

/** What a member has been awarded in the guild. */
export async function getGuildAwards(guildId: Id, userId: Id): Promise<GuildAward[]> {
  const { data } = await apiClient.get<GuildAward[] | null>(
    `/guilds/${guildId}/achievements/user/${userId}`,
  );
  // Unlike the list of achievements, this body may be null.
  return listOf(data);
}
