/*
 * Builds a feed store that shows no channel: no messages, nothing unread, nobody typing, and the
 * view at the bottom. Its actions leave that state as it is, and the surroundings are accepted but
 * not read.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import type { NoticesGateway } from "../../core/notices/noticeDesk";
import type { AuthUser } from "../../core/records";
import type { Clock } from "./feedClock";
import type { FeedState } from "./feedState";
import type { GuildState } from "./guildState";

/**
 * For session, notices and guild a plain object with getState is enough, as only the picked
 * members are required.
 */
export interface FeedSurroundings {
  gateway: NoticesGateway;
  session: { getState(): { user: AuthUser | null } };
  notices: {
    getState(): Pick<NotificationsContextValue, "setActiveChannelId" | "markChannelRead">;
  };
  guild: { getState(): Pick<GuildState, "channels" | "removeChannel" | "setError"> };
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createFeed(_surroundings: FeedSurroundings): StoreApi<FeedState> {
  const nothing = (): void => {};
  return createStore<FeedState>(() => ({
    channelId: null,
    messages: [],
    pinnedMessages: [],
    hasMore: false,
    loading: false,
    loadingMore: false,
    unreadCount: 0,
    isAtBottom: true,
    stickToBottom: true,
    typingUsers: new Map(),
    openChannel: nothing,
    close: nothing,
    // Resolves at once and adds nothing, which agrees with hasMore being false.
    loadOlderMessages: async () => {},
    setScroller: nothing,
    handleScroll: nothing,
    scrollToBottom: nothing,
    followOwnMessage: nothing,
    handleMediaLoad: nothing,
    clearHistory: nothing,
  }));
}
