/*
 * Adapts the shared channel message calls to a guild: what happens when a channel refuses its
 * reader, and which channels are read as posts. The spread comes first, so the two members after
 * it win over any of the same name.
 */
import { channelMessages } from "../../core/api/channelMessages";
import type { Id } from "../../core/records";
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
    ...channelMessages,
    onRefused(channelId, status) {
      const { removeChannel, setRefusal } = guild.getState();
      removeChannel(channelId);
      // The state is fetched again because the one above was taken before the removal. The refusal
      // text is set only when no channel is left.
      if (guild.getState().channels.length > 0) return;
      setRefusal(status === 403 ? "Нет доступа к выбранному каналу." : "Канал больше недоступен.");
    },
    postsAfter: (channelId) => (isPostChannel(channelId) ? postsAfter : null),
  };
}
