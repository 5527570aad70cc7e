/*
 * Builds the store behind a channel's message feed. openChannel ends the previous visit, empties
 * the state and begins a new visit, which receives get, set and the scroll helper and so writes
 * into the same store. Scrolling actions are handed to that helper, which in turn asks for older
 * messages through loadOlderMessages. At most one visit is held at a time, and changes from here
 * and from the visit pass through the local set, which drops those that alter nothing.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { toId } from "../../core/recordFields";
import type { AuthUser, Id } from "../../core/records";
import { dropStaleHistories } from "./staleHistories";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { pageAttention } from "./pageAttention";
import type { PageAttention } from "./pageAttention";
import { feedRequests } from "./feedRequests";
import type { FeedRequests } from "./feedRequests";
import { AT_THE_END, feedScroll } from "./feedScroll";
import type { FeedState } from "./feedState";
import { beginFeedVisit } from "./feedVisit";
import type { FeedVisit } from "./feedVisit";
import type { GuildState } from "../page/guildState";

/**
 * These arrays and the map are shared by each reset, so they must be replaced and never changed in
 * place. Being the same objects each time, they also let a repeated reset pass without drawing
 * anything.
 */
const NOTHING_OPEN = {
  channelId: null,
  messages: [],
  pinnedMessages: [],
  hasMore: false,
  loading: false,
  loadingMore: false,
  typingUsers: new Map(),
  ...AT_THE_END,
} satisfies Partial<FeedState>;

export interface FeedSurroundings {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  notices: {
    getState(): Pick<NotificationsContextValue, "setActiveChannelId" | "markChannelRead">;
  };
  guild: { getState(): Pick<GuildState, "channels" | "removeChannel" | "setError"> };
  /** The page's own unless a test says otherwise, like the two below. */
  requests?: FeedRequests;
  clock?: Clock;
  attention?: PageAttention;
}

export function createFeed(given: FeedSurroundings): StoreApi<FeedState> {
  const surroundings = {
    requests: feedRequests,
    clock: pageClock,
    attention: pageAttention,
    ...given,
  };
  const { gateway, notices, guild, requests, clock } = surroundings;
  dropStaleHistories(gateway, requests);
  // The channel last asked for, which can differ from the state's channelId: for a voice channel
  // this holds the id while the state keeps null.
  let openId: Id | null = null;
  let visit: FeedVisit | null = null;

  const store = createStore<FeedState>(() => ({
    ...NOTHING_OPEN,
    openChannel(channel) {
      const channelId = toId(channel?.id);
      // A newer record of the same channel changes nothing here, and the reader keeps his place.
      if (channelId === openId) return;
      // The old visit ends before the state is emptied, and the new one begins only after
      // channelId is set, so that it starts from a clean state for its own channel.
      openId = channelId;
      visit?.end();
      visit = null;
      scroll.reset();
      set(NOTHING_OPEN);
      notices.getState().setActiveChannelId(channelId);
      // A voice channel is still announced as the active one above, but gets no visit and thus no
      // messages.
      if (!channel || channelId === null || channel.type === "voice") return;
      set({ channelId });
      const isPostChannel = channel.type === "post";
      const onRefused = (status: number): void => leaveRefused(channelId, status);
      visit = beginFeedVisit({
        ...surroundings,
        channelId,
        isPostChannel,
        get,
        set,
        scroll,
        onRefused,
      });
    },
    close: () => get().openChannel(null),
    async loadOlderMessages() {
      // Compared after the wait: if 50 messages are still 50, the scroll position is left alone,
      // and only a longer list calls follow.
      const { length } = get().messages;
      await visit?.history.loadOlder();
      if (get().messages.length > length) scroll.follow();
    },
    setScroller: (element) => scroll.setElement(element),
    handleScroll: () => scroll.handleScroll(),
    scrollToBottom: () => scroll.goToEnd(),
    followOwnMessage: () => set({ stickToBottom: true }),
    handleMediaLoad: () => scroll.follow(),
    clearHistory(channelId) {
      requests.invalidateChannelMessagesCache(channelId);
      requests.invalidatePinnedMessagesCache(channelId);
      // The caches are dropped for whichever channel is named, but the list on screen only if that
      // channel is being visited.
      if (visit?.channelId !== channelId) return;
      set(AT_THE_END);
      visit.history.clear();
    },
  }));
  const get = store.getState;
  // Created after the store because it needs get. The actions above refer to it only when called,
  // by which time it exists.
  const scroll = feedScroll({ clock, get, set, loadOlder: () => void get().loadOlderMessages() });

  /** The list scrolls all the time: only a real change draws anything anew. */
  function set(changes: Partial<FeedState>): void {
    const state = get();
    const keys = Object.keys(changes) as (keyof FeedState)[];
    // Compared by identity, so a new array or map with equal contents counts as a change, and one
    // altered in place does not.
    if (keys.some((key) => changes[key] !== state[key])) store.setState(changes);
  }

  // Empties the feed and takes the channel out of the guild's list. The error appears only if that
  // was the last channel: status 403 tells of missing access, any other that the channel is gone.
  function leaveRefused(channelId: Id, status: number): void {
    set({ ...NOTHING_OPEN, channelId });
    guild.getState().removeChannel(channelId);
    if (guild.getState().channels.length > 0) return;
    guild
      .getState()
      .setError(status === 403 ? "Нет доступа к выбранному каналу." : "Канал больше недоступен.");
  }

  return store;
}
