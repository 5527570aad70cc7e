import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { ChatKind } from "../../messages/chatKind";

interface Dependencies {
  gateway: Gateway;
  notices: { getState(): Pick<NotificationsContextValue, "markChannelRead" | "tellChannelRead"> };
  isPostChannel: (channelId: Id | null) => boolean;
}

interface ChannelNotice {
  channelId?: Id | null;
  messageId?: Id | null;
}

/** A channel's room at the gateway. Nobody leaves it, since the notification centre keeps it joined. */
export function channelRoom({ gateway, notices, isPostChannel }: Dependencies): ChatKind["room"] {
  return {
    prefix: "channel",
    join(channelId) {
      // An unconnected gateway would keep the join and send it beside the one on connecting.
      if (gateway.connected) gateway.emit("channel.join", { channelId });
    },
    type: (channelId, isTyping) => void gateway.emit("channel.typing", { channelId, isTyping }),
    tellRead: (...mark) => notices.getState().tellChannelRead(...mark),
    noteRead: (channelId) => notices.getState().markChannelRead(channelId),
    notice: {
      event: "channel.notify",
      id: (notice) => toId((notice as ChannelNotice | undefined)?.channelId),
      isShown(notice, messages) {
        const { channelId, messageId } = notice as ChannelNotice;
        // Comments are announced too, and in no list.
        return isPostChannel(toId(channelId)) || messages.some(({ id }) => id === toId(messageId));
      },
    },
    goneEvent: "guild.channel.cleared",
  };
}
