import { getChannelUnreadCounts, getMessagesByChannel } from "../api/channelMessages";
import { markChannelRead } from "../api/channels";
import { listOf, toId, unreadCountOf } from "../recordFields";
import type { Id } from "../records";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";
import { followUnread } from "./unreadReading";
import type { UnreadReading } from "./unreadReading";

export interface ChannelCounts extends UnreadReading {
  /** For "Прочитать все". The service is told, or the numbers would be back as soon as they are read again. */
  putAside: () => void;
}

/** The numbers of unread messages in the channels of the user's guilds. */
export function followChannelCounts(dependencies: NoticeDependencies): ChannelCounts {
  const { notices, gateway } = dependencies;
  const reading = followUnread(dependencies, {
    kind: "channelCounters",
    async ask() {
      const rows = listOf(await getChannelUnreadCounts());
      return unreadCounters(rows.map((row) => [row.channelId, unreadCountOf(row)]));
    },
    lossIn: (event, payload) =>
      event === "guild.channel.cleared"
        ? toId((payload as { channelId?: Id | null } | undefined)?.channelId)
        : toId(/^channel:(\d+):message\.delete$/.exec(event)?.[1]),
    emitRead: (channelId) => void gateway.emit("channel.read", { channelId }),
    postRead: markChannelRead,
    readNewest: (channelId) => getMessagesByChannel(channelId, { force: true }),
  });
  notices.setState({ tellChannelRead: reading.tellRead });
  return {
    ...reading,
    putAside() {
      for (const id of notices.getState().channelCounters.keys()) {
        if (gateway.connected) reading.tellRead(id, null);
        else markChannelRead(id).catch(() => {}); // Its number comes back.
      }
    },
  };
}
