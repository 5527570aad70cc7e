import { listOf, pageOf, toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { ChannelUnread, CursorPage, GuildMessage, Id, Path, ReadState } from "../records";
import { apiClient } from "./apiClient";
import { requestPage } from "./cursorPages";
import type { PageRequest } from "./cursorPages";
import { createSessionCache } from "./requestCaches";

const CHANNEL_HISTORY_TTL_MS = 15000;
const CHANNEL_HISTORY_CACHE_LIMIT = 30;
const PINNED_TTL_MS = 15000;
const PINNED_CACHE_LIMIT = 30;

/** The newest page of each channel, whatever size it was asked in. */
const channelHistoryCache = createSessionCache<CursorPage<GuildMessage>>({
  ttlMs: CHANNEL_HISTORY_TTL_MS,
  maxSize: CHANNEL_HISTORY_CACHE_LIMIT,
});
const pinnedCache = createSessionCache<GuildMessage[]>({
  ttlMs: PINNED_TTL_MS,
  maxSize: PINNED_CACHE_LIMIT,
});

export async function getMessagesByChannel(
  channelId: IdLike,
  { beforeId, limit, force = false }: PageRequest = {},
): Promise<CursorPage<GuildMessage>> {
  const id = toId(channelId);
  if (id === null) return pageOf<GuildMessage>(null);
  const request = () => requestPage<GuildMessage>(`/messages/history/${id}`, { beforeId, limit });
  return beforeId ? request() : channelHistoryCache.getOrFetch(id, request, { force });
}

export async function getPinnedMessages(
  channelId: IdLike,
  { force = false }: { force?: boolean } = {},
): Promise<GuildMessage[]> {
  const id = toId(channelId);
  if (id === null) return [];
  return pinnedCache.getOrFetch(
    id,
    async () =>
      listOf(
        (await apiClient.get<GuildMessage[] | { items: GuildMessage[] }>(`/messages/pins/${id}`))
          .data,
      ),
    { force },
  );
}

// Warming up before navigation. Nobody waits for these, and the screen asks again for what is missing:
// a failure has nobody to go to.

export async function prefetchChannelMessages(
  channelId: IdLike,
): Promise<CursorPage<GuildMessage> | null> {
  return toId(channelId) === null ? null : getMessagesByChannel(channelId).catch(() => null);
}

export async function prefetchPinnedMessages(channelId: IdLike): Promise<GuildMessage[] | null> {
  return toId(channelId) === null ? null : getPinnedMessages(channelId).catch(() => null);
}

export function peekCachedChannelMessages(channelId: IdLike): CursorPage<GuildMessage> | null {
  return channelHistoryCache.peek(toId(channelId));
}

export function peekCachedPinnedMessages(channelId: IdLike): GuildMessage[] | null {
  return pinnedCache.peek(toId(channelId));
}

export function setCachedChannelMessages(channelId: IdLike, page: CursorPage<GuildMessage>): void {
  channelHistoryCache.set(toId(channelId), page);
}

export function setCachedPinnedMessages(channelId: IdLike, pins: GuildMessage[]): void {
  pinnedCache.set(toId(channelId), pins);
}

/** Without a usable id, every channel's; likewise for the pins. */
export function invalidateChannelMessagesCache(channelId?: IdLike): void {
  channelHistoryCache.invalidate(toId(channelId));
}

export function invalidatePinnedMessagesCache(channelId?: IdLike): void {
  pinnedCache.invalidate(toId(channelId));
}

export async function clearChannelHistory(channelId: Id): Promise<void> {
  await apiClient.delete(`/messages/history/${channelId}`);
  invalidateChannelMessagesCache(channelId);
  invalidatePinnedMessagesCache(channelId);
}

export async function getChannelReadState(channelId: Id): Promise<ReadState[]> {
  return (await apiClient.get<ReadState[]>(`/messages/read/${channelId}`)).data;
}

export async function getPostComments(
  messageId: Id,
  page?: PageRequest,
): Promise<CursorPage<GuildMessage>> {
  return requestPage(`/messages/${messageId}/comments`, page);
}

export async function getChannelUnreadCounts(): Promise<ChannelUnread[]> {
  return (await apiClient.get<ChannelUnread[]>("/messages/unread/channels")).data;
}

export interface ChannelAttachment {
  fileUrl: Path;
  originalName: string;
  fileSize: number;
}

export async function uploadChannelAttachment(
  channelId: Id,
  file: Blob,
  signal?: AbortSignal,
  onUploadProgress?: (sent: { loaded: number }) => void,
): Promise<ChannelAttachment> {
  const path = `/messages/attachments/${channelId}`;
  return (await apiClient.postForm<ChannelAttachment>(path, { file }, { signal, onUploadProgress }))
    .data;
}
