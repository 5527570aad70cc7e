import type { Id, Message } from "../../core/records";

/** The messages of the open place, and where the reader stands in them. */
export interface FeedState {
  readonly placeId: Id | null;
  /** Old to new, nothing twice, nothing deleted. */
  readonly messages: readonly Message[];
  readonly pinnedMessages: readonly Message[];
  readonly hasMore: boolean;
  /** The first page is on its way and there is nothing to show yet. */
  readonly loading: boolean;
  /** The first page could not be had; it is asked for again by and by. */
  readonly failed: boolean;
  readonly loadingMore: boolean;
  /** Arrived while the reader was scrolled up. */
  readonly unreadCount: number;
  readonly isAtBottom: boolean;
  /** The list follows new content to its end. */
  readonly stickToBottom: boolean;
  /** User id to the time of the last typing signal. */
  readonly typingUsers: ReadonlyMap<Id, number>;

  /** Null closes the feed. */
  readonly open: (placeId: Id | null) => void;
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
  /** A history was cleared, by the user or by another one. */
  readonly clearHistory: (placeId: Id) => void;
}
