import { pageClock } from "../clock";
import { createPacer } from "../pacer";
import type { Id } from "../records";
import type { UnreadKind } from "./noticesStore";
import type { NoticeDependencies } from "./raiseNotice";
import type { UnreadCounters } from "./unreadCounters";

/**
 * The event of a new message may arrive after unread counts that already include it, or before counts that
 * don't. When the counts have changed around a reading, they are read once more.
 */
const OVERLAP_MS = 1000;
/** After a reading that failed, here and in the other notices. */
export const RETRY_MS = 30_000;
/** For who looks at the client again and again. */
const LOOK_PERIOD_MS = 5000;
/** Several messages may be deleted in a row. */
const LOSS_PERIOD_MS = 1000;

interface Unread {
  kind: UnreadKind;
  /** Asks the service. Fails when it doesn't tell. */
  ask: () => Promise<UnreadCounters>;
  /** The dialog or the channel that has lost messages by this event, if it tells of such a loss. */
  lossIn: (event: string, payload: unknown) => Id | null;
}

export interface UnreadReading {
  /** Never fails: what the service doesn't tell it is asked for again. */
  read: () => Promise<void>;
  end: () => void;
}

/**
 * Keeps the numbers of unread messages right, in dialogs or in channels. Not every service tells what was read in
 * another tab or on another device, so they are read again when the user looks at this one.
 */
export function followUnread(
  { notices, gateway, isAppActive }: NoticeDependencies,
  { kind, ask, lossIn }: Unread,
): UnreadReading {
  const shown = (): UnreadCounters => notices.getState()[kind];
  let begun = 0;
  let latest = 0;
  /** What the last reading has shown; null when messages came while it ran. */
  let settled: UnreadCounters | null = null;
  let ended = false;
  let cancelNext = (): void => {};

  async function readOnce(): Promise<boolean> {
    begun += 1;
    const turn = begun;
    const before = shown();
    try {
      const unread = await ask();
      if (ended || turn < latest) return true;
      latest = turn;
      const wasQuiet = shown() === before;
      notices.getState().takeUnread(kind, unread, { isCertain: wasQuiet });
      // They may still include what the user has open and reads right now.
      if (isAppActive()) notices.getState().markOpenRead();
      settled = wasQuiet ? shown() : null;
      return true;
    } catch {
      // The badges stay as they are.
      return false;
    }
  }

  async function read(): Promise<void> {
    const hasAnswer = await readOnce();
    if (ended) return;
    cancelNext();
    cancelNext = hasAnswer
      ? pageClock.after(OVERLAP_MS, () => {
          if (shown() !== settled) void readOnce();
        })
      : pageClock.after(RETRY_MS, () => void read());
  }

  const looks = createPacer(pageClock, LOOK_PERIOD_MS, () => void read());
  const losses = createPacer(pageClock, LOSS_PERIOD_MS, () => void read());
  const look = (): void => {
    if (!document.hidden) looks.ask();
  };
  const onAnyEvent = (event: string, payload?: unknown): void => {
    const id = lossIn(event, payload);
    if (id !== null && shown().has(id)) losses.ask();
  };
  document.addEventListener("visibilitychange", look);
  window.addEventListener("focus", look);
  gateway.onAny(onAnyEvent);

  return {
    read,
    end() {
      ended = true;
      cancelNext();
      looks.end();
      losses.end();
      document.removeEventListener("visibilitychange", look);
      window.removeEventListener("focus", look);
      gateway.offAny(onAnyEvent);
    },
  };
}
