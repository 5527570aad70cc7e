import { getChannelUnreadCounts } from "../api/channelMessages";
import { listOf, unreadCountOf } from "../recordFields";
import type { KnownGuilds } from "./knownGuilds";
import { storeCounters } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";
import { createUnreadReading, whenLookedAt } from "./unreadReading";
import type { UnreadReading } from "./unreadReading";

/**
 * Keeps the numbers of unread messages in channels right. Nobody tells what was read in another tab or on
 * another device, so they are read again when the user looks at this one.
 */
export function followChannelCounts(
  dependencies: NoticeDependencies,
  known: () => KnownGuilds,
): UnreadReading {
  const { notices } = dependencies;
  const shown = () => notices.getState().channelCounters;
  const { read, end } = createUnreadReading({
    async ask() {
      const rows = listOf(await getChannelUnreadCounts());
      return unreadCounters(rows.map((row) => [row.channelId, unreadCountOf(row)]));
    },
    shown,
    show(unread, wasQuiet) {
      if (wasQuiet) {
        // Read elsewhere: their entries behind the bell are read as well.
        for (const id of shown().keys())
          if (!unread.has(id)) notices.getState().markChannelRead(id);
      }
      const { channels } = known();
      const ofKnown = [...unread].filter(([id]) => channels.size === 0 || channels.has(id));
      storeCounters(dependencies, { channelCounters: new Map(ofKnown) });
    },
  });

  const endLooks = whenLookedAt(() => void read());
  return {
    read,
    end() {
      end();
      endLooks();
    },
  };
}
