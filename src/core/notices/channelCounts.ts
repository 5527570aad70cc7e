import { getChannelUnreadCounts } from "../api/channelMessages";
import { pageClock } from "../clock";
import { createPacer } from "../pacer";
import { listOf, unreadCountOf } from "../recordFields";
import type { KnownGuilds } from "./knownGuilds";
import { storeCounters } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";
import type { UnreadCounters } from "./unreadCounters";

/**
 * The event of a new message may arrive after unread counts that already include it, or before counts that
 * don't. When the counts have changed around a reading, they are read once more.
 */
const OVERLAP_MS = 1000;
/** For who looks at the client again and again. */
const LOOK_PERIOD_MS = 5000;

export interface ChannelCounts {
  /** Resolves to whether the service has answered. */
  read: () => Promise<boolean>;
  end: () => void;
}

/**
 * Keeps the numbers of unread messages in channels right. Nobody tells what was read in another tab or on
 * another device, so they are read again when the user looks at this one.
 */
export function followChannelCounts(
  dependencies: NoticeDependencies,
  known: () => KnownGuilds,
): ChannelCounts {
  const { notices } = dependencies;
  const counters = () => notices.getState().channelCounters;
  let begun = 0;
  let latest = 0;
  /** What the last reading has stored; null when messages came while it ran. */
  let stored: UnreadCounters | null = null;
  let ended = false;
  let cancelSecond = (): void => {};

  async function readOnce(): Promise<boolean> {
    begun += 1;
    const turn = begun;
    const before = counters();
    try {
      const rows = listOf(await getChannelUnreadCounts());
      if (ended || turn < latest) return true;
      latest = turn;
      const { channels } = known();
      const unread = unreadCounters(rows.map((row) => [row.channelId, unreadCountOf(row)]));
      const ofKnown = [...unread].filter(([id]) => channels.size === 0 || channels.has(id));
      const wasQuiet = counters() === before;
      if (wasQuiet) {
        // Read elsewhere: their entries behind the bell are read as well.
        for (const id of before.keys()) if (!unread.has(id)) notices.getState().markChannelRead(id);
      }
      storeCounters(dependencies, { channelCounters: new Map(ofKnown) });
      stored = wasQuiet ? counters() : null;
      return true;
    } catch {
      // The badges stay as they are.
      return false;
    }
  }

  async function read(): Promise<boolean> {
    const hasAnswer = await readOnce();
    if (hasAnswer && !ended) {
      cancelSecond();
      cancelSecond = pageClock.after(OVERLAP_MS, () => {
        if (counters() !== stored) void readOnce();
      });
    }
    return hasAnswer;
  }

  const looks = createPacer(pageClock, LOOK_PERIOD_MS, () => void read());
  const look = (): void => {
    if (!document.hidden) looks.ask();
  };
  document.addEventListener("visibilitychange", look);
  window.addEventListener("focus", look);
  return {
    read,
    end() {
      ended = true;
      cancelSecond();
      looks.end();
      document.removeEventListener("visibilitychange", look);
      window.removeEventListener("focus", look);
    },
  };
}
