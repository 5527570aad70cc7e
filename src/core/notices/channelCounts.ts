import { getChannelUnreadCounts } from "../api/channelMessages";
import { listOf, toId, unreadCountOf } from "../recordFields";
import type { Id } from "../records";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";
import type { UnreadCounters } from "./unreadCounters";
import { followUnread } from "./unreadReading";
import type { UnreadReading } from "./unreadReading";

export interface ChannelCounts extends UnreadReading {
  /** For "Прочитать все". The service is told, or the numbers would be back as soon as they are read again. */
  putAside: () => void;
}

/** The numbers of unread messages in the channels of the user's guilds. */
export function followChannelCounts(dependencies: NoticeDependencies): ChannelCounts {
  const { notices, gateway } = dependencies;
  /** Put aside while there was no line, as they stood then. */
  let untold: UnreadCounters = new Map();

  const tell = (channelId: Id): unknown => gateway.emit("channel.read", { channelId });

  function withoutAside(unread: UnreadCounters): UnreadCounters {
    // Where there is more by now, something new has come.
    const aside = [...untold].filter(([id, count]) => (unread.get(id) ?? 0) <= count);
    if (gateway.connected) {
      untold = new Map();
      for (const [id] of aside) tell(id);
    }
    const asideIds = new Set(aside.map(([id]) => id));
    return new Map([...unread].filter(([id]) => !asideIds.has(id)));
  }

  return {
    ...followUnread(dependencies, {
      kind: "channelCounters",
      async ask() {
        const rows = listOf(await getChannelUnreadCounts());
        return withoutAside(unreadCounters(rows.map((row) => [row.channelId, unreadCountOf(row)])));
      },
      lossIn: (event, payload) =>
        event === "guild.channel.cleared"
          ? toId((payload as { channelId?: Id | null } | undefined)?.channelId)
          : toId(/^channel:(\d+):message\.delete$/.exec(event)?.[1]),
    }),
    putAside() {
      const { channelCounters } = notices.getState();
      if (!gateway.connected) untold = new Map([...untold, ...channelCounters]);
      else for (const channelId of channelCounters.keys()) tell(channelId);
    },
  };
}
