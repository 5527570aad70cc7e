/*
 * Gathers the feed's service calls and cache functions in one object, which createFeed uses unless
 * it is given another; the type is derived from the object, so a replacement must offer the same
 * functions.
 */
import {
  getMessagesByChannel,
  getPinnedMessages,
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
  peekCachedChannelMessages,
  peekCachedPinnedMessages,
  setCachedChannelMessages,
  setCachedPinnedMessages,
} from "../../core/api/channelMessages";
import { markChannelRead } from "../../core/api/channels";

/** What the feed asks of the service, and the short-lived caches in between. */
export const feedRequests = {
  getMessagesByChannel,
  getPinnedMessages,
  markChannelRead,
  peekCachedChannelMessages,
  peekCachedPinnedMessages,
  setCachedChannelMessages,
  setCachedPinnedMessages,
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
};
export type FeedRequests = typeof feedRequests;
