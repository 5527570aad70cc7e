/*
 * Holds the state of one feed and swaps the place it shows. At most one visit is kept at a time:
 * opening another place ends it, resets the state and begins the next. The visit and the scroller
 * work on the same get and set, so live events, loaded pages and scrolling all meet in this one
 * store.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import { appActivity } from "../../core/notices/appActivity";
import type { AppActivity } from "../../core/notices/appActivity";
import type { AuthUser } from "../../core/records";
import type { ChatKind } from "../chatKind";
import { AT_THE_END, feedScroll } from "./feedScroll";
import type { FeedState } from "./feedState";
import { beginFeedVisit } from "./feedVisit";
import type { FeedVisit } from "./feedVisit";
import { dropStaleHistories } from "./staleHistories";

/**
 * The one Map is shared by every reset, and set compares by identity, so a change of typing users
 * shows only with another Map.
 */
const NOTHING_OPEN = {
  placeId: null,
  messages: [],
  pinnedMessages: [],
  hasMore: false,
  loading: false,
  failed: false,
  loadingMore: false,
  typingUsers: new Map(),
  ...AT_THE_END,
} satisfies Partial<FeedState>;

interface FeedDependencies {
  kind: Pick<ChatKind, "room" | "history" | "looks">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  activity?: AppActivity;
}

export function createFeed(given: FeedDependencies): StoreApi<FeedState> {
  const dependencies = {
    clock: pageClock,
    activity: appActivity,
    ...given,
  };
  const { kind, gateway, clock } = dependencies;
  dropStaleHistories(gateway, kind);
  let visit: FeedVisit | null = null;

  const store = createStore<FeedState>(() => ({
    ...NOTHING_OPEN,
    open(placeId) {
      if (placeId === get().placeId) return;
      // Ended before the reset, so that a reply still under way for the old place can't fill the
      // new list.
      visit?.end();
      visit = null;
      // Must come before the visit begins: a kept page is put into the state at once, and a later
      // reset would wipe it.
      set({ ...NOTHING_OPEN, placeId });
      if (placeId === null) return;
      const onRefused = (status: number): void => {
        // What nobody may read is not empty.
        set({ ...NOTHING_OPEN, placeId, failed: true });
        kind.history.onRefused(placeId, status);
      };
      visit = beginFeedVisit({ ...dependencies, placeId, get, set, scroll, onRefused });
    },
    close: () => get().open(null),
    async loadOlderMessages() {
      const { length } = get().messages;
      await visit?.history.loadOlder();
      // Only a longer list, such as 50 messages grown to 100, calls for another look at the view.
      if (get().messages.length > length) scroll.fillView();
    },
    setList: (list) => scroll.setList(list),
    handleScroll: () => scroll.handleScroll(),
    scrollToBottom: () => scroll.goToEnd(),
    showMessage: (id) => scroll.showMessage(id),
    clearHistory(placeId) {
      // The kept copy goes even when the place isn't open; the list on screen is touched only when
      // it is.
      kind.history.forget(placeId);
      if (visit?.placeId !== placeId) return;
      set(AT_THE_END);
      visit.history.clear();
    },
  }));
  // The methods above use get and scroll only once they are called, so the initializer itself must
  // not touch them.
  const get = store.getState;
  const scroll = feedScroll({
    looks: kind.looks,
    clock,
    get,
    set,
    loadOlder: () => void get().loadOlderMessages(),
  });

  /** The list scrolls all the time: only a real change draws anything anew. */
  function set(changes: Partial<FeedState>): void {
    const state = get();
    const keys = Object.keys(changes) as (keyof FeedState)[];
    if (keys.some((key) => changes[key] !== state[key])) store.setState(changes);
  }

  return store;
}
