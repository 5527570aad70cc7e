/*
 * Reads and changes users, guilds and chats through the service's `/admin` paths, keeping nothing
 * between calls. The three searches share `find`, which trims the text and gives an empty list
 * when there is no data. Many replies may be null: some functions put a default in its place, the
 * others pass the null on, as their types say.
 */
import type { AdminGuild, AdminUser, Id, Message, UserSummary } from "../records";
import { apiClient } from "./apiClient";

/** Whether the signed-in user belongs to the service's staff. It only decides what is shown. */
export async function getAdminStatus(): Promise<boolean> {
  const { data } = await apiClient.get<{ isAdmin?: boolean | null } | null>("/admin/status");
  // An empty reply and a missing field both count as no.
  return Boolean(data?.isAdmin);
}

export interface AdminStats {
  totalUsers: number;
  onlineUsers: number;
}

export async function getAdminStats(): Promise<AdminStats> {
  const { data } = await apiClient.get<Partial<AdminStats> | null>("/admin/stats");
  // A count that didn't come reads as 0, so a 0 here doesn't prove that there are none.
  return { totalUsers: data?.totalUsers ?? 0, onlineUsers: data?.onlineUsers ?? 0 };
}

// People

/** By name or email. */
export function findUsers(query: string): Promise<AdminUser[]> {
  return find("/admin/users", query);
}

export type UserFlags = Partial<
  Record<"subscriptionPremium" | "subscriptionPro" | "isPartner", boolean | null>
>;

/** Some services answer without a body. */
export async function updateUserFlags(userId: Id, flags: UserFlags): Promise<UserFlags | null> {
  const path = `/admin/users/${userId}/subscription`;
  // `||` also turns an empty string into null, which `??` would let through.
  return (await apiClient.patch<UserFlags | null>(path, flags)).data || null;
}

type Balance = Partial<Pick<AdminUser, "coinsBalance" | "experiencePoints">> | null;

export async function addUserCoins(userId: Id, amount: number): Promise<Balance> {
  const path = `/admin/users/${userId}/coins`;
  // The amount is the difference and not the new total: 50 asks for 50 coins more.
  return (await apiClient.patch<Balance>(path, { amount, mode: "add" })).data;
}

export interface AwardReply {
  progression?: {
    achievements?: { key: string; unlocked: boolean }[] | null;
    summary?: Balance;
  } | null;
}

export async function awardUserAchievement(userId: Id, key: string): Promise<AwardReply | null> {
  const path = `/admin/users/${userId}/achievements/${key}`;
  return (await apiClient.patch<AwardReply | null>(path)).data;
}

/**
 * Lifting a block takes no further field, while setting one must name a reason, if only null.
 */
export type BlockOrder =
  | { blocked: false }
  | { blocked: true; permanent?: boolean; durationHours?: number; reason: string | null };

/** Answers with the fields that have changed. */
export async function setUserBlock(
  userId: Id,
  order: BlockOrder,
): Promise<Partial<AdminUser> | null> {
  return (await apiClient.patch<Partial<AdminUser> | null>(`/admin/users/${userId}/block`, order))
    .data;
}

// Guilds

/** By name or id; some of them for an empty text. */
export function findGuilds(query: string): Promise<AdminGuild[]> {
  return find("/admin/guilds", query);
}

export async function setGuildOfficial(guildId: Id, isOfficial: boolean): Promise<boolean> {
  const { data } = await apiClient.patch<{ isOfficial?: boolean | null } | null>(
    `/admin/guilds/${guildId}/official`,
    { isOfficial },
  );
  // What the service reports wins, even a false after true was asked for. When it reports nothing,
  // the wish counts as fulfilled, since a refused request would have thrown before this line.
  return data?.isOfficial ?? isOfficial;
}

export async function deleteGuildAsAdmin(guildId: Id): Promise<void> {
  await apiClient.delete(`/admin/guilds/${guildId}`);
}

// Chats

export type ChatMode = "dialogs" | "channels";

/** A dialog or a channel, with what there is to tell of it. */
export interface AdminChat {
  id: Id;
  name?: string | null;
  participants?: UserSummary[] | null;
  lastMessage?: Pick<Message, "user" | "content"> | null;
  guild?: { name?: string | null } | null;
}

export interface AdminChatMessage extends Pick<Message, "id" | "user" | "author" | "content"> {
  sticker?: { name?: string | null } | null;
  attachments?: unknown[] | null;
  createdAt?: string | null;
}

export function findChats(query: string, mode: ChatMode): Promise<AdminChat[]> {
  return find(`/admin/chats/${mode}`, query);
}

/**
 * Sent as the limit of a single request; no further page is asked for.
 */
const MESSAGES_SHOWN = 200;

/** The newest ones, from old to new. */
export async function getChatMessages(id: Id, mode: ChatMode): Promise<AdminChatMessage[]> {
  const path = `/admin/chats/${mode}/${id}/messages`;
  const params = { limit: MESSAGES_SHOWN };
  return (await apiClient.get<AdminChatMessage[] | null>(path, { params })).data || [];
}

async function find<T>(path: string, query: string): Promise<T[]> {
  // A query of spaces alone goes out as an empty text, and " ann " as "ann".
  return (await apiClient.get<T[] | null>(path, { params: { query: query.trim() } })).data || [];
}
