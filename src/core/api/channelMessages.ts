/*
 * Reads the messages and pins of channels, and handles their read states, comments and uploads.
 * History and pins go through `messageHistory`, which is given two session caches; the other calls
 * ask the service directly. Whatever empties a channel must also make `channelMessages` forget it.
 */
import type { ChannelUnread, CursorPage, GuildMessage, Id, Path, ReadState } from "../records";
import { apiClient } from "./apiClient";
import { requestPage } from "./cursorPages";
import type { PageRequest } from "./cursorPages";
import { messageHistory } from "./messageHistory";
import { createSessionCache } from "./requestCaches";

/**
 * In milliseconds: 15000 is 15 seconds.
 */
const CHANNEL_HISTORY_TTL_MS = 15000;
const CHANNEL_HISTORY_CACHE_LIMIT = 30;
const PINNED_TTL_MS = 15000;
const PINNED_CACHE_LIMIT = 30;

const channelHistoryCache = createSessionCache<CursorPage<GuildMessage>>({
  ttlMs: CHANNEL_HISTORY_TTL_MS,
  maxSize: CHANNEL_HISTORY_CACHE_LIMIT,
});
const pinnedCache = createSessionCache<GuildMessage[]>({
  ttlMs: PINNED_TTL_MS,
  maxSize: PINNED_CACHE_LIMIT,
});

export const channelMessages = messageHistory<GuildMessage>({
  pagePath: (id) => `/messages/history/${id}`,
  pinsPath: (id) => `/messages/pins/${id}`,
  pageCache: channelHistoryCache,
  pinCache: pinnedCache,
});
/**
 * The same functions under names of their own, taken off the object, so both ways of calling them
 * work on the same two caches.
 */
export const {
  page: getMessagesByChannel,
  pins: getPinnedMessages,
  prefetchPage: prefetchChannelMessages,
  prefetchPins: prefetchPinnedMessages,
  peekPage: peekCachedChannelMessages,
  peekPins: peekCachedPinnedMessages,
  keepPage: setCachedChannelMessages,
  keepPins: setCachedPinnedMessages,
  forgetPage: invalidateChannelMessagesCache,
  forgetPins: invalidatePinnedMessagesCache,
} = channelMessages;

export async function clearChannelHistory(channelId: Id): Promise<void> {
  await apiClient.delete(`/messages/history/${channelId}`);
  // Comes after the request: if the deletion fails, the rejection skips this line and the kept
  // messages stay.
  channelMessages.forget(channelId);
}

export async function getChannelReadState(channelId: Id): Promise<ReadState[]> {
  return (await apiClient.get<ReadState[]>(`/messages/read/${channelId}`)).data;
}

/**
 * Comments bypass the page cache, so `force` in the page request makes no difference here.
 * `requestPage` leaves out a `limit` of 0 or null.
 */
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

/**
 * The file travels as a multipart form. When `apiClient` repeats the request after a session
 * refresh, the upload starts over, so `loaded` can fall back to a small number.
 */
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
