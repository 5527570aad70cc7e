import { pageClock } from "../clock";
import { createPacer } from "../pacer";
import type { UnreadCounters } from "./unreadCounters";

/**
 * The event of a new message may arrive after unread counts that already include it, or before counts that
 * don't. When the counts have changed around a reading, they are read once more.
 */
const OVERLAP_MS = 1000;
/** For who looks at the client again and again. */
const LOOK_PERIOD_MS = 5000;

interface Counts {
  /** Fails when the service doesn't tell. */
  ask: () => Promise<UnreadCounters>;
  /** As they stand now. */
  shown: () => UnreadCounters;
  /** `wasQuiet`: no message came and none was read while the service was asked. */
  show: (counts: UnreadCounters, wasQuiet: boolean) => void;
}

export interface UnreadReading {
  /** Resolves to whether the service has answered. */
  read: () => Promise<boolean>;
  end: () => void;
}

/** Reads the service's unread counts, of dialogs or of channels. */
export function createUnreadReading({ ask, shown, show }: Counts): UnreadReading {
  let begun = 0;
  let latest = 0;
  /** What the last reading has shown; null when messages came while it ran. */
  let settled: UnreadCounters | null = null;
  let ended = false;
  let cancelSecond = (): void => {};

  async function readOnce(): Promise<boolean> {
    begun += 1;
    const turn = begun;
    const before = shown();
    try {
      const counts = await ask();
      if (ended || turn < latest) return true;
      latest = turn;
      const wasQuiet = shown() === before;
      show(counts, wasQuiet);
      settled = wasQuiet ? shown() : null;
      return true;
    } catch {
      // The badges stay as they are.
      return false;
    }
  }

  return {
    async read() {
      const hasAnswer = await readOnce();
      if (hasAnswer && !ended) {
        cancelSecond();
        cancelSecond = pageClock.after(OVERLAP_MS, () => {
          if (shown() !== settled) void readOnce();
        });
      }
      return hasAnswer;
    },
    end() {
      ended = true;
      cancelSecond();
    },
  };
}

/** Calls `read` whenever the user turns to this tab, until the result is called. */
export function whenLookedAt(read: () => void): () => void {
  const looks = createPacer(pageClock, LOOK_PERIOD_MS, read);
  const look = (): void => {
    if (!document.hidden) looks.ask();
  };
  document.addEventListener("visibilitychange", look);
  window.addEventListener("focus", look);
  return () => {
    looks.end();
    document.removeEventListener("visibilitychange", look);
    window.removeEventListener("focus", look);
  };
}
