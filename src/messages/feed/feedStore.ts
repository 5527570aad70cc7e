import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import {
  invalidateChannelMessagesCache,
  invalidatePinnedMessagesCache,
} from "../../core/api/channelMessages";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { toId } from "../../core/recordFields";
import type { AuthUser, Channel, GuildMessage, Id } from "../../core/records";
import type { GuildState } from "../../guild/page/guildState";
import { AT_THE_END, feedScroll } from "./feedScroll";
import { beginFeedVisit } from "./feedVisit";
import type { FeedVisit } from "./feedVisit";
import { pageAttention } from "./pageAttention";
import type { PageAttention } from "./pageAttention";
import { dropStaleHistories } from "./staleHistories";

/** The messages of the open text or post channel, and where the reader stands in them. */
export interface FeedState {
  readonly channelId: Id | null;
  /** Old to new, nothing twice, nothing deleted. */
  readonly messages: readonly GuildMessage[];
  readonly pinnedMessages: readonly GuildMessage[];
  readonly hasMore: boolean;
  /** The first page is on its way and there is nothing to show yet. */
  readonly loading: boolean;
  readonly loadingMore: boolean;
  /** Arrived while the reader was scrolled up. */
  readonly unreadCount: number;
  readonly isAtBottom: boolean;
  /** The list follows new content to its end. */
  readonly stickToBottom: boolean;
  /** User id to the time of the last typing signal. */
  readonly typingUsers: ReadonlyMap<Id, number>;

  /** Null and voice channels close the feed. */
  readonly openChannel: (channel: Channel | null) => void;
  readonly close: () => void;
  readonly loadOlderMessages: () => Promise<void>;
  /** The list hands over its scrolling element; null when it goes. */
  readonly setScroller: (element: HTMLElement | null) => void;
  readonly handleScroll: () => void;
  readonly scrollToBottom: () => void;
  /** The own next message is followed, wherever the reader stands. */
  readonly followOwnMessage: () => void;
  /** A picture or a video has grown the list. */
  readonly handleMediaLoad: () => void;
  /** A channel's history was cleared, by the user or by another one. */
  readonly clearHistory: (channelId: Id) => void;
}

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

export interface FeedDependencies {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  notices: {
    getState(): Pick<NotificationsContextValue, "setActiveChannelId" | "markChannelRead">;
  };
  guild: { getState(): Pick<GuildState, "channels" | "removeChannel" | "setError"> };
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  attention?: PageAttention;
}

export function createFeed(given: FeedDependencies): StoreApi<FeedState> {
  const dependencies = {
    clock: pageClock,
    attention: pageAttention,
    ...given,
  };
  const { gateway, notices, guild, clock } = dependencies;
  dropStaleHistories(gateway);
  let openId: Id | null = null;
  let visit: FeedVisit | null = null;

  const store = createStore<FeedState>(() => ({
    ...NOTHING_OPEN,
    openChannel(channel) {
      const channelId = toId(channel?.id);
      // A newer record of the same channel changes nothing here, and the reader keeps his place.
      if (channelId === openId) return;
      openId = channelId;
      visit?.end();
      visit = null;
      scroll.reset();
      set(NOTHING_OPEN);
      notices.getState().setActiveChannelId(channelId);
      if (!channel || channelId === null || channel.type === "voice") return;
      set({ channelId });
      const isPostChannel = channel.type === "post";
      const onRefused = (status: number): void => leaveRefused(channelId, status);
      visit = beginFeedVisit({
        ...dependencies,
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
      invalidateChannelMessagesCache(channelId);
      invalidatePinnedMessagesCache(channelId);
      if (visit?.channelId !== channelId) return;
      set(AT_THE_END);
      visit.history.clear();
    },
  }));
  const get = store.getState;
  const scroll = feedScroll({ clock, get, set, loadOlder: () => void get().loadOlderMessages() });

  /** The list scrolls all the time: only a real change draws anything anew. */
  function set(changes: Partial<FeedState>): void {
    const state = get();
    const keys = Object.keys(changes) as (keyof FeedState)[];
    if (keys.some((key) => changes[key] !== state[key])) store.setState(changes);
  }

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
