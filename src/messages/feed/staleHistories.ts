import {
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
  peekCachedChannelMessages,
} from "../../core/api/channelMessages";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

const watched = new WeakSet<Gateway>();

/**
 * Drops what is kept of a channel as soon as something happens in it, so that a channel opened from a
 * notice shows the message that the notice announced. An open feed keeps its own lists anew after each
 * event. This goes on for as long as the connection itself, since the caches outlive every page.
 */
export function dropStaleHistories(gateway: Gateway): void {
  if (watched.has(gateway)) return;
  watched.add(gateway);

  function drop(channelId: Id | null): void {
    invalidateChannelMessagesCache(channelId);
    invalidatePinnedMessagesCache(channelId);
  }

  gateway.onAny((event) => {
    const channelId = toId(/^channel:(\d+):message/.exec(event)?.[1]);
    if (channelId !== null) drop(channelId);
  });
  listenTo(gateway, {
    "channel.notify"(notice?: { channelId?: Id | null; messageId?: Id | null }) {
      const channelId = toId(notice?.channelId);
      const messageId = toId(notice?.messageId);
      if (channelId === null) return;
      // For an open channel this is the second report, and the kept page has the message already.
      const page = peekCachedChannelMessages(channelId);
      if (!page?.items.some(({ id }) => id === messageId)) drop(channelId);
    },
    "guild.channel.cleared"(event?: { channelId?: Id | null }) {
      const channelId = toId(event?.channelId);
      if (channelId !== null) drop(channelId);
    },
    // Of what happened during a cut nobody tells.
    connect: () => drop(null),
  });
}
