import type { GuildBan, Id } from "../records";
import { apiClient } from "./apiClient";

/** 25 years. The service has no endless mute or deafening, so "for ever" is sent as this. */
export const FOREVER_DURATION_MINUTES = 60 * 24 * 365 * 25;

export interface Sanction {
  reason?: string;
  /** Whole minutes; a ban without them is for ever. */
  durationMinutes?: number;
}

// `memberId` is the member record's, not the user's.

export async function kickMember(guildId: Id, memberId: Id, reason?: string): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/kick`, {
    reason: reason || undefined,
  });
}

export async function banMember(guildId: Id, memberId: Id, payload: Sanction = {}): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/ban`, payload);
}

/** Closes both the microphone and the chat. */
export async function muteMember(guildId: Id, memberId: Id, payload: Sanction = {}): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/mute`, payload);
}

export async function unmuteMember(guildId: Id, memberId: Id): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/unmute`);
}

export async function deafenMember(
  guildId: Id,
  memberId: Id,
  payload: Sanction = {},
): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/deafen`, payload);
}

export async function undeafenMember(guildId: Id, memberId: Id): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/${memberId}/undeafen`);
}

export async function listBans(guildId: Id): Promise<GuildBan[]> {
  return (await apiClient.get<GuildBan[]>(`/guilds/${guildId}/members/bans`)).data;
}

/** Takes the user's id, unlike the others: a banned user has no member record. */
export async function unbanMember(guildId: Id, userId: Id): Promise<void> {
  await apiClient.post(`/guilds/${guildId}/members/bans/${userId}/unban`);
}
