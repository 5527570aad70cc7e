import { refusalStatus } from "../../core/api/refusal";
import { untilAnswered } from "../../core/api/sendOnce";
import type { Clock } from "../../core/clock";
import { pageOf } from "../../core/recordFields";
import type { CursorPage, Id, Message } from "../../core/records";
import type { RowId } from "../../ui/list/rowOffsets";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "./feedState";
import { messagesAfter, pinsAfter, sortPinnedItems } from "./liveChanges";
import type { LiveChange } from "./liveChanges";
import {
  messageIdOf,
  prependMessages,
  presentMessages,
  sortMessages,
  timeOf,
} from "./messageOrder";
import { repliesInOrder } from "./repliesInOrder";
import type { Reply } from "./repliesInOrder";

const PAGE_SIZE = 50;
/** Whoever has missed more begins anew at the end. */
const MAX_MISSED = 500;
const RETRY_MIN_MS = 2000;
const RETRY_MAX_MS = 30_000;

type Messages = readonly Message[];
type Page = CursorPage<Message>;
type Lists = Pick<
  FeedState,
  "messages" | "pinnedMessages" | "hasMore" | "loading" | "failed" | "loadingMore"
>;

interface Dependencies {
  placeId: Id;
  kind: Pick<ChatKind, "history">;
  clock: Clock;
  get: () => Lists;
  set: (changes: Partial<Lists>) => void;
  reader: HistoryReader;
  onNewestPage: (outcome: NewestPage) => void;
  /** The place has gone, or the user's right to read it. */
  onRefused: (status: number) => void;
}

/** Whose list it is. */
export interface HistoryReader {
  isHeldAtEnd: () => boolean;
  /** The ids of what he has before his eyes; null where nobody can tell, so that it may be anything. */
  inView: () => readonly RowId[] | null;
}

export interface NewestPage {
  isFirst: boolean;
  /** Nothing of the list before it has stayed. */
  isNewList: boolean;
  /** Written while nobody told. */
  missed: Messages;
}

/** The messages and pins of one place while it is open. */
export interface OpenHistory {
  open: () => void;
  /** After a cut, when the room has been joined again. */
  catchUp: () => void;
  /** False while messages may be missing among the newest. */
  isCaughtUp: () => boolean;
  loadOlder: () => Promise<void>;
  apply: (change: LiveChange) => void;
  clear: () => void;
  end: () => void;
}

export function openHistory(dependencies: Dependencies): OpenHistory {
  const { placeId, clock, get, set, reader } = dependencies;
  const source = dependencies.kind.history;
  const postsAfter = source.postsAfter?.(placeId);
  const listAfter = postsAfter ?? messagesAfter;
  const newest = repliesInOrder<Page>(takeNewest, failNewest);
  const older = repliesInOrder<Page>(takeOlder, refuseOlder);
  const pins = repliesInOrder<Messages>(takePins, () => {
    // The panel stays as it is; the next connection reads them again.
  });

  let cursor: Id | null = null;
  let isFirst = true;
  /**
   * From the moment that the room is joined until the newest page is there, messages may be missing
   * before those that come live. These are noted, since they prove no connection to the page.
   */
  let isEndInDoubt = true;
  const looseIds = new Set<Id>();
  let arePinsInDoubt = true;
  const told = new Set<string>();
  let retryMs = RETRY_MIN_MS;
  let cancelRetry = (): void => {};

  function readNewest(force: boolean): void {
    cancelRetry();
    void newest.await(readToView(force));
  }

  /** The newest page, and those before it as far as the reader needs them. */
  async function readToView(force: boolean): Promise<Page> {
    let page = await source.page(placeId, { limit: PAGE_SIZE, force });
    while (page.hasMore && page.nextCursor !== null && !reachesReader(page.items)) {
      const before = await source.page(placeId, { limit: PAGE_SIZE, beforeId: page.nextCursor });
      page = { ...before, items: [...before.items, ...page.items] };
    }
    return page;
  }

  /**
   * His list goes on below him, and what he looks at is as it is now. What lies further up is read again
   * when he gets there.
   */
  function reachesReader(items: Messages): boolean {
    const held = heldMessages();
    const heldIds = new Set(held.map(({ id }) => id));
    const missed = items.filter((message) => !heldIds.has(messageIdOf(message) ?? 0)).length;
    if (held.length === 0) return true;
    if (missed === items.length) return reader.isHeldAtEnd() || missed >= MAX_MISSED;
    const inView = reader.inView();
    const first = inView ? held.find(({ id }) => inView.includes(id)) : held[0];
    if (!first || items.some((message) => messageIdOf(message) === first.id)) return true;
    // It was deleted meanwhile.
    return timeOf(items[0]?.createdAt) < timeOf(first.createdAt);
  }

  const heldMessages = (): Messages => get().messages.filter(({ id }) => !looseIds.has(id));

  function takeNewest({ content: page, since, isLatest }: Reply<Page>): void {
    const { messages: shown, loadingMore } = get();
    const held = heldMessages();
    const read = sortMessages(presentMessages(page.items));
    const readIds = new Set(read.map(({ id }) => id));
    if (isLatest) {
      isEndInDoubt = false;
      looseIds.clear();
      retryMs = RETRY_MIN_MS;
    }
    cursor = page.nextCursor;
    older.forget();
    set({
      messages: since.reduce(listAfter, read),
      hasMore: page.hasMore,
      loading: false,
      loadingMore: false,
      failed: false,
    });
    // Nobody knows whether the page has counted a comment that came while it was on its way.
    if (postsAfter && since.some(({ message }) => message.replyTo)) {
      cancelRetry = clock.after(retryMs, () => readNewest(true));
    }
    keepForReturn();

    const shownIds = new Set(shown.map(({ id }) => id));
    const lastHeld = read.findLastIndex(({ id }) => id === held.at(-1)?.id);
    const outcome = {
      isFirst,
      isNewList: held.length > 0 && !held.some(({ id }) => readIds.has(id)),
      missed: read.slice(lastHeld + 1).filter(({ id }) => !shownIds.has(id)),
    };
    isFirst = false;
    dependencies.onNewestPage(outcome);
    // Who waits at the very top can't scroll on to ask again.
    if (read.length === 0 || loadingMore) void loadOlder();
  }

  function failNewest(error: unknown): void {
    set({ loading: false, failed: isFirst });
    if (isRefusal(error)) {
      source.forget(placeId);
      dependencies.onRefused(refusalStatus(error) ?? 0);
      return;
    }
    cancelRetry = clock.after(retryMs, () => readNewest(true));
    retryMs = Math.min(retryMs * 2, RETRY_MAX_MS);
    if (isFirst) reportError(error);
  }

  function readPins(force: boolean): void {
    void pins.await(source.pins(placeId, { force }));
  }

  function takePins({ content, since, isLatest }: Reply<Messages>): void {
    arePinsInDoubt = !isLatest;
    const pinnedMessages = since.reduce(pinsAfter, sortPinnedItems(presentMessages(content)));
    set({ pinnedMessages });
    keepForReturn();
  }

  async function loadOlder(): Promise<void> {
    const { messages, hasMore, loadingMore } = get();
    const beforeId = cursor;
    if (postsAfter || !hasMore || loadingMore || beforeId === null) return;
    set({ loadingMore: true });
    const readOlder = async (): Promise<Page> => {
      // Of another list nobody waits for an answer.
      if (cursor !== beforeId) return pageOf<Message>(null);
      try {
        return await source.page(placeId, { beforeId, limit: PAGE_SIZE });
      } catch (error) {
        // Whatever else stands in the way, such as too many requests, may be gone after a pause.
        throw isRefusal(error) ? error : new Error("No older messages yet.", { cause: error });
      }
    };
    await older.await(untilAnswered(readOlder, clock.after));
    // A page of deleted messages gives the reader nothing that he could scroll past.
    if (cursor !== beforeId && get().messages[0]?.id === messages[0]?.id) await loadOlder();
  }

  function takeOlder({ content: page, since }: Reply<Page>): void {
    cursor = page.nextCursor;
    const items = since.reduce(listAfter, sortMessages(presentMessages(page.items)));
    const messages = prependMessages(get().messages, items);
    set({ messages, hasMore: page.hasMore, loadingMore: false });
    keepForReturn();
  }

  function refuseOlder(): void {
    source.forget(placeId);
    cursor = null;
    set({ hasMore: false, loadingMore: false });
  }

  /** What is held opens the place at once when the reader comes back to it. */
  function keepForReturn(): void {
    const { messages, pinnedMessages, hasMore } = get();
    if (!isEndInDoubt) {
      source.keepPage(placeId, { items: [...messages], nextCursor: cursor, hasMore });
    }
    if (!arePinsInDoubt) source.keepPins(placeId, pinnedMessages);
  }

  /** Some services tell twice that a message has come or gone, or that it has come when it is gone already. */
  function isNews({ event, message: { id } }: LiveChange): boolean {
    const isChange = event !== "message" && event !== "message.delete" && event !== "message.hide";
    if (isChange) return true;
    const isFirst = !told.has(`${event} ${id}`);
    told.add(`${event} ${id}`).add(`message ${id}`);
    return isFirst;
  }

  function catchUp(): void {
    isEndInDoubt = true;
    arePinsInDoubt = true;
    readNewest(true);
    readPins(true);
  }

  return {
    open() {
      const { page, pins: keptPins } = source.kept(placeId);
      if (keptPins) takePins({ content: keptPins, since: [], isLatest: true });
      else readPins(false);
      if (page) {
        takeNewest({ content: page, since: [], isLatest: true });
      } else {
        set({ loading: true });
        readNewest(false);
      }
    },
    catchUp,
    isCaughtUp: () => !isEndInDoubt,
    loadOlder,
    apply(change) {
      if (!isNews(change)) return;
      newest.note(change);
      older.note(change);
      pins.note(change);
      if (isEndInDoubt && change.event === "message") looseIds.add(change.message.id);
      const { messages, pinnedMessages } = get();
      set({
        messages: listAfter(messages, change),
        pinnedMessages: pinsAfter(pinnedMessages, change),
      });
      keepForReturn();
    },
    clear() {
      cursor = null;
      newest.forget();
      older.forget();
      pins.forget();
      set({ messages: [], hasMore: false, loadingMore: false, loading: false });
      // Something may have been written since, and nobody tells which pins have gone.
      catchUp();
    },
    end() {
      cancelRetry();
      cursor = null;
      newest.forget();
      older.forget();
      pins.forget();
    },
  };
}

function isRefusal(error: unknown): boolean {
  const status = refusalStatus(error);
  return status === 403 || status === 404;
}
