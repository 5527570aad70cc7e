import { pageClock } from "../clock";
import { createPacer } from "../pacer";
import { authorOf, toId } from "../recordFields";
import type { CursorPage, Id, Message } from "../records";
import { appActivity } from "./appActivity";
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
  /** The newest messages of a place, old to new. */
  readNewest: (id: Id) => Promise<CursorPage<Message>>;
}

export interface UnreadReading {
  /** Never fails: what the service doesn't tell it is asked for again. */
  read: () => Promise<void>;
  /**
   * The user has read what stands in a place: the service is told until it has heard, as long as this message is the
   * newest there. Null where nobody knows which one is.
   */
  tellRead: (id: Id, newestId: Id | null) => void;
  end: () => void;
}

/**
 * Keeps the numbers of unread messages right, in dialogs or in channels. Not every service tells what was read in
 * another tab or on another device, so they are read again when the user looks at this one.
 */
export function followUnread(
  { notices, userId, gateway, isAppActive }: NoticeDependencies,
  { kind, ask, lossIn, emitRead, postRead, readNewest }: Unread,
): UnreadReading {
  const shown = (): UnreadCounters => notices.getState()[kind];
  const openPlace = kind === "dialogCounters" ? "activeDialogId" : "activeChannelId";
  let begun = 0;
  let latest = 0;
  /** What the last reading has shown; null when messages came while it ran. */
  let settled: UnreadCounters | null = null;
  /** What is no longer shown: an opened place loses its number before its messages are there. */
  const gone = new Set<Id>();
  /** The newest message that was read in each place, until the service is known to have heard of it. */
  const unheard = new Map<Id, Id>();
  let ended = false;
  let cancelNext = (): void => {};

  /** A mark names no message: told late, it would take along what has come since and nobody has seen. */
  async function tellLate(id: Id, seenId: Id): Promise<void> {
    const page = await readNewest(id).catch(() => null);
    if (ended) return;
    // His own answers are no news to him.
    const newest = page?.items.findLast((message) => toId(authorOf(message)?.id) !== userId);
    const newestId = newest?.id ?? Infinity;
    // What has come on the way of the answer is counted here.
    if (newestId <= seenId && !shown().has(id)) {
      postRead(id).catch(() => {
        // The next reading shows whether it has heard.
      });
    } else {
      unheard.delete(id);
      checks.ask();
    }
  }

  function withoutRead(unread: UnreadCounters): UnreadCounters {
    const left = new Map(unread);
    for (const [id, seenId] of unheard) {
      // What is new here has come over a line that stands, which has carried the mark too.
      if (!shown().has(id) && left.delete(id)) void tellLate(id, seenId);
      else unheard.delete(id);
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
    if (isAppActive()) looks.ask();
  };
  const onAnyEvent = (event: string, payload?: unknown): void => {
    const id = lossIn(event, payload);
    if (id !== null && shown().has(id)) checks.ask();
  };
  const endNoting = notices.subscribe((now, before) => {
    for (const id of before[kind].keys()) if (!now[kind].has(id)) gone.add(id);
    // Left before its messages were there: they are unread as before.
    const left = before[openPlace];
    if (left !== null && left !== now[openPlace] && gone.has(left)) checks.ask();
  });
  const endLooking = appActivity.onReturn(look);
  gateway.onAny(onAnyEvent);

  return {
    read,
    tellRead(id, newestId) {
      const wasUnread = gone.delete(id) || shown().has(id);
      if (newestId !== null) unheard.set(id, newestId);
      // Without a line nobody knows what else has come, and what is read is told after the next reading.
      if (gateway.connected) emitRead(id);
      if (wasUnread) checks.ask(OVERLAP_MS);
    },
    end() {
      ended = true;
      cancelNext();
      looks.end();
      checks.end();
      endNoting();
      endLooking();
      gateway.offAny(onAnyEvent);
    },
  };
}
