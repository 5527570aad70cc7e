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
import type { CursorPage, GuildMessage, Id } from "../../core/records";
import type { ChatKind } from "../../messages/chatKind";
import type { GuildState } from "../page/guildState";
import { postsAfter } from "../posts/postsAfter";

interface Dependencies {
  guild: { getState(): Pick<GuildState, "channels" | "removeChannel" | "setRefusal"> };
  isPostChannel: (channelId: Id) => boolean;
}

/** A channel that refuses its reader leaves the list, and another one opens in its place. */
export function channelHistory({ guild, isPostChannel }: Dependencies): ChatKind["history"] {
  return {
    kept: (channelId) => ({
      page: peekCachedChannelMessages(channelId),
      pins: peekCachedPinnedMessages(channelId),
    }),
    keepPage: (channelId, page) =>
      setCachedChannelMessages(channelId, page as CursorPage<GuildMessage>),
    keepPins: (channelId, pins) => setCachedPinnedMessages(channelId, pins as GuildMessage[]),
    forget(channelId) {
      invalidateChannelMessagesCache(channelId);
      invalidatePinnedMessagesCache(channelId);
    },
    page: getMessagesByChannel,
    pins: getPinnedMessages,
    onRefused(channelId, status) {
      const { removeChannel, setRefusal } = guild.getState();
      removeChannel(channelId);
      if (guild.getState().channels.length > 0) return;
      setRefusal(status === 403 ? "Нет доступа к выбранному каналу." : "Канал больше недоступен.");
    },
    postsAfter: (channelId) => (isPostChannel(channelId) ? postsAfter : null),
  };
}
