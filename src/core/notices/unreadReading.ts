import { pageClock } from "../clock";
import { createPacer } from "../pacer";
import type { Id } from "../records";
import type { UnreadKind } from "./noticesStore";
import type { NoticeDependencies } from "./raiseNotice";
import { withoutCounter } from "./unreadCounters";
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
/** Several messages may be deleted in a row, or several places read. */
const CHECK_PERIOD_MS = 1000;

interface Unread {
  kind: UnreadKind;
  /** Asks the service. Fails when it doesn't tell. */
  ask: () => Promise<UnreadCounters>;
  /** The dialog or the channel that has lost messages by this event, if it tells of such a loss. */
  lossIn: (event: string, payload: unknown) => Id | null;
  /** Tells the service over the gateway, where nobody learns whether it has heard, that a place was read. */
  emitRead: (id: Id) => void;
  /** The same by a request. */
  postRead: (id: Id) => Promise<unknown>;
}

export interface UnreadReading {
  /** Never fails: what the service doesn't tell it is asked for again. */
  read: () => Promise<void>;
  /** The user has read what stands in a place: the service is told until it has heard. */
  tellRead: (id: Id) => void;
  end: () => void;
}

/**
 * Keeps the numbers of unread messages right, in dialogs or in channels. Not every service tells what was read in
 * another tab or on another device, so they are read again when the user looks at this one.
 */
export function followUnread(
  { notices, gateway, isAppActive }: NoticeDependencies,
  { kind, ask, lossIn, emitRead, postRead }: Unread,
): UnreadReading {
  const shown = (): UnreadCounters => notices.getState()[kind];
  const openPlace = kind === "dialogCounters" ? "activeDialogId" : "activeChannelId";
  let begun = 0;
  let latest = 0;
  /** What the last reading has shown; null when messages came while it ran. */
  let settled: UnreadCounters | null = null;
  /** What is no longer shown, as it stood: an opened place loses its number before its messages are there. */
  const gone = new Map<Id, number>();
  /** What was read, as it stood, until the service is known to have heard of it. */
  const unheard = new Map<Id, number>();
  let ended = false;
  let cancelNext = (): void => {};

  async function tellSurely(id: Id): Promise<void> {
    try {
      await postRead(id);
      unheard.delete(id);
    } catch {
      // The next reading shows whether it has heard.
    }
  }

  /** Where the number is another one by now, the service has heard, or something new has come. */
  function withoutRead(unread: UnreadCounters): UnreadCounters {
    let left = unread;
    for (const [id, count] of unheard) {
      if (unread.get(id) !== count) {
        unheard.delete(id);
      } else {
        left = withoutCounter(left, id);
        void tellSurely(id);
      }
    }
    return left;
  }

  async function readOnce(): Promise<boolean> {
    begun += 1;
    const turn = begun;
    const before = shown();
    try {
      const unread = await ask();
      if (ended || turn < latest) return true;
      latest = turn;
      const wasQuiet = shown() === before;
      notices.getState().takeUnread(kind, withoutRead(unread), { isCertain: wasQuiet });
      gone.clear();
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
  const checks = createPacer(pageClock, CHECK_PERIOD_MS, () => void read());
  const look = (): void => {
    if (!document.hidden) looks.ask();
  };
  const onAnyEvent = (event: string, payload?: unknown): void => {
    const id = lossIn(event, payload);
    if (id !== null && shown().has(id)) checks.ask();
  };
  const endNoting = notices.subscribe((now, before) => {
    for (const [id, count] of before[kind]) if (!now[kind].has(id)) gone.set(id, count);
    // What is new has come over a line that stands, which has carried the mark too.
    for (const id of now[kind].keys()) if (!before[kind].has(id)) unheard.delete(id);
    // Left before its messages were there: they are unread as before.
    const left = before[openPlace];
    if (left !== null && left !== now[openPlace] && gone.has(left)) checks.ask();
  });
  document.addEventListener("visibilitychange", look);
  window.addEventListener("focus", look);
  gateway.onAny(onAnyEvent);

  return {
    read,
    tellRead(id) {
      const count = shown().get(id) ?? gone.get(id);
      if (count) unheard.set(id, count);
      gone.delete(id);
      // A gateway without a line would keep the mark and send it when it is long outdated.
      if (!gateway.connected) {
        void tellSurely(id);
        return;
      }
      emitRead(id);
      if (count) checks.ask(OVERLAP_MS);
    },
    end() {
      ended = true;
      cancelNext();
      looks.end();
      checks.end();
      endNoting();
      document.removeEventListener("visibilitychange", look);
      window.removeEventListener("focus", look);
      gateway.offAny(onAnyEvent);
    },
  };
}
