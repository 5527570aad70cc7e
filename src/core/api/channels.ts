/*
 * Reads and changes the channels of a guild, their order and their permissions. Channel lists are
 * kept per guild in one session cache, and each function here that creates, deletes, moves or
 * reorders channels drops the lists it may have made stale once the service has agreed.
 * Permissions and read marks don't touch that cache.
 */
import { toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type {
  Channel,
  ChannelCategory,
  ChannelType,
  Id,
  PermissionKey,
  PermissionOverride,
  Time,
} from "../records";
import { apiClient } from "./apiClient";
import { createSessionCache } from "./requestCaches";

/**
 * In milliseconds: a list is kept for 5 seconds.
 */
const CHANNELS_TTL_MS = 5000;
const CHANNELS_CACHE_LIMIT = 40;

const channelsCache = createSessionCache<Channel[]>({
  ttlMs: CHANNELS_TTL_MS,
  maxSize: CHANNELS_CACHE_LIMIT,
});

export async function getChannelsByGuild(
  guildId: IdLike,
  { force = false }: { force?: boolean } = {},
): Promise<Channel[]> {
  const id = toId(guildId);
  // Without a usable id there is nothing to ask for, and the caller gets an empty list instead of
  // an error.
  if (id === null) return [];
  return channelsCache.getOrFetch(
    id,
    async () => (await apiClient.get<Channel[]>(`/channels/${id}`)).data,
    { force },
  );
}

/** Without a usable id, every guild's channels. */
export function invalidateChannelsCache(guildId?: IdLike): void {
  channelsCache.invalidate(toId(guildId));
}

export async function createChannel(
  guildId: Id,
  name: string,
  type: ChannelType = "text",
  categoryId?: Id | null,
): Promise<Channel> {
  // An undefined `categoryId` is left out of the JSON body, while null is sent as null.
  const { data } = await apiClient.post<Channel>(`/channels/${guildId}/create`, {
    name,
    type,
    categoryId,
  });
  // Reached only when the request succeeds. Without it, a read within the next seconds could
  // return a list that lacks the new channel.
  invalidateChannelsCache(guildId);
  return data;
}

export async function deleteChannel(channelId: Id): Promise<void> {
  await apiClient.delete(`/channels/${channelId}`);
  // Only the channel's id is known here, not its guild, so the lists of all guilds are dropped.
  invalidateChannelsCache();
}

export async function moveChannel(
  channelId: Id,
  categoryId: Id | null,
): Promise<{ category?: ChannelCategory | null; position: number }> {
  const { data } = await apiClient.patch<{ category?: ChannelCategory | null; position: number }>(
    `/channels/${channelId}/move`,
    { categoryId },
  );
  // As with deletion, the guild is unknown, and every list goes. A null `categoryId` is sent as it
  // is.
  invalidateChannelsCache();
  return data;
}

export async function reorderChannels(
  guildId: Id,
  items: { id: Id; position: number }[],
): Promise<void> {
  await apiClient.patch(`/channels/${guildId}/reorder`, { items });
  // The guild is known here, so the lists of other guilds stay.
  invalidateChannelsCache(guildId);
}

export async function getChannelPermissions(channelId: Id): Promise<PermissionOverride[]> {
  return (await apiClient.get<PermissionOverride[]>(`/channels/${channelId}/permissions`)).data;
}

/** The keys that the signed-in user holds in the channel. */
export async function getMyChannelPermissions(channelId: Id): Promise<PermissionKey[]> {
  return (await apiClient.get<PermissionKey[]>(`/channels/${channelId}/permissions/me`)).data;
}

/**
 * The overrides are no part of the kept channel lists, so nothing is invalidated afterwards.
 */
export async function setChannelPermissions(
  channelId: Id,
  overrides: PermissionOverride[],
): Promise<void> {
  await apiClient.patch(`/channels/${channelId}/permissions`, { overrides });
}

/** Tells the service, for the time when the gateway is down; the unread badges are the notification centre's. */
export async function markChannelRead(channelId: Id): Promise<{ lastReadAt: Time }> {
  return (await apiClient.post<{ lastReadAt: Time }>(`/channels/${channelId}/read`)).data;
}
