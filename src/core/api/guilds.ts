/*
 * Reads, creates and changes guilds, and keeps the user's own list in two session caches: one that
 * lasts 5 seconds and spares repeated requests, and one without a time limit for drawing at once.
 * A fresh reading of the list fills both. Requests that add a guild to the list or take one away
 * run inside `changingMyGuilds`, which empties both, and new ones of that kind need it too.
 */
import { mergeTagColor, persistTagColors } from "../people/userTag";
import type { Guild, Id, PermissionKey, ProExpiryReminder, PublicCategory } from "../records";
import { apiClient } from "./apiClient";
import { createSessionCache } from "./requestCaches";
import { clampTextLength, GUILD_NAME_MAX_LENGTH } from "./textLimits";

const MY_GUILDS_TTL_MS = 5000;

/**
 * Both caches hold one entry, under the key "root".
 */
const myGuildsCache = createSessionCache<Guild[]>({ ttlMs: MY_GUILDS_TTL_MS });
/** However old, for what is drawn until they have been read anew. */
const lastMyGuildsCache = createSessionCache<Guild[]>({});

/** For what gives the user a guild or takes one from him, which it may have done without an answer too. */
export async function changingMyGuilds<Answer>(request: Promise<Answer>): Promise<Answer> {
  // The caches are emptied once the request has settled, not before it is sent: a list read in the
  // meantime may still show the old state. A failure empties them too and then reaches the caller.
  try {
    return await request;
  } finally {
    myGuildsCache.invalidate();
    lastMyGuildsCache.invalidate();
  }
}

export function lastMyGuilds(): Guild[] | null {
  return lastMyGuildsCache.peek("root");
}

export async function getMyGuilds({ force = false }: { force?: boolean } = {}): Promise<Guild[]> {
  // Stays false when the list comes without a call of `read`, so an answer from the cache is not
  // stored a second time.
  let isNew = false;
  const read = async (): Promise<Guild[]> => {
    isNew = true;
    return (await apiClient.get<Guild[]>("/guilds")).data;
  };
  const guilds = await myGuildsCache.getOrFetch("root", read, { force });
  // What is older than a change is not kept.
  if (isNew && myGuildsCache.peek("root") === guilds) {
    // This cache has no time limit, so a list from before a join or a leave would stay in it.
    // Comparing by identity lets through only the array that the short cache still holds.
    lastMyGuildsCache.set("root", guilds);
    persistTagColors(guilds);
  }
  return guilds;
}

export async function getGuildById(id: Id): Promise<Guild> {
  const { data } = await apiClient.get<Guild>(`/guilds/${id}`);
  mergeTagColor(data);
  return data;
}

/** The keys that the signed-in user holds in the guild. */
export async function getGuildPermissions(guildId: Id): Promise<PermissionKey[]> {
  return (await apiClient.get<PermissionKey[]>(`/guilds/${guildId}/permissions`)).data;
}

export interface TopGuildsQuery {
  limit?: number;
  sort?: "asc" | "desc";
  metric?: "members" | "coins";
  /** Without one, guilds of all categories. */
  category?: PublicCategory;
}

export async function getTopGuilds(params: TopGuildsQuery = {}): Promise<Guild[]> {
  return (await apiClient.get<Guild[]>("/guilds/top", { params })).data;
}

export async function getProExpiryReminder(): Promise<ProExpiryReminder> {
  return (await apiClient.get<ProExpiryReminder>("/guilds/pro-expiry/reminder")).data;
}

/** Images travel as a stored path, a data URL or "" for none. */
export interface GuildChanges {
  /**
   * An undefined field drops out of the JSON, whereas null is sent.
   */
  name?: string | null;
  description?: string | null;
  image?: string | null;
  banner?: string | null;
  background?: string | null;
  tag?: string | null;
  tagColor?: string | null;
  isPublic?: boolean;
  publicCategory?: PublicCategory | null;
  mainChannelId?: Id | null;
  systemChannelId?: Id | null;
}

export type NewGuild = Pick<
  GuildChanges,
  "name" | "description" | "image" | "banner" | "background"
> & {
  isPro?: boolean;
};

export async function createGuild(guild: string | NewGuild): Promise<Guild> {
  const payload = withFittingName(typeof guild === "string" ? { name: guild } : guild);
  // The user's list is emptied even when this fails, as the guild may have been made although the
  // answer was lost.
  return (await changingMyGuilds(apiClient.post<Guild>("/guilds", payload))).data;
}

export async function updateGuild(
  guildId: Id,
  changes: GuildChanges,
  signal?: AbortSignal,
): Promise<Guild> {
  const fitting = withFittingName(changes);
  return (await apiClient.patch<Guild>(`/guilds/${guildId}`, fitting, { signal })).data;
}

function withFittingName<T extends { name?: string | null }>(payload: T): T {
  // Changes that don't touch the name must go out without one, as the line below would add a
  // string. Null isn't passed over and goes through the clamp.
  if (payload.name === undefined) return payload;
  // Trimming comes last, so a space left at the cut end goes as well: a name cut to "Night " is
  // sent as "Night". The caller's own object stays unchanged.
  return { ...payload, name: clampTextLength(payload.name, GUILD_NAME_MAX_LENGTH).trim() };
}

export async function uploadGuildBackground(
  guildId: Id,
  file: Blob,
  signal?: AbortSignal,
): Promise<Guild> {
  const path = `/guilds/${guildId}/background`;
  // `postForm` turns the object into form data with the single field `file`.
  return (await apiClient.postForm<Guild>(path, { file }, { signal })).data;
}

export async function deleteGuild(guildId: Id): Promise<void> {
  await changingMyGuilds(apiClient.delete(`/guilds/${guildId}`));
}

export async function joinPublicGuild(guildId: Id): Promise<void> {
  await changingMyGuilds(apiClient.post(`/guilds/${guildId}/join`));
}

/** An owner names the user who takes the guild over. */
export async function leaveGuild(guildId: Id, payload: { newOwnerId?: Id } = {}): Promise<void> {
  await changingMyGuilds(apiClient.post(`/guilds/${guildId}/leave`, payload));
}
