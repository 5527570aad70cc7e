import type { Id, Message } from "../../core/records";
import type { ListActions } from "../../ui/list/listActions";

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
  /** User id to the time of the last typing signal. */
  readonly typingUsers: ReadonlyMap<Id, number>;

  /** Null closes the feed. */
  readonly open: (placeId: Id | null) => void;
  readonly close: () => void;
  readonly loadOlderMessages: () => Promise<void>;
  /** The list that draws the messages; null when it goes. */
  readonly setList: (list: ListActions | null) => void;
  readonly handleScroll: () => void;
  readonly scrollToBottom: () => void;
  /** Leads to a message of the list. */
  readonly showMessage: (id: Id) => void;
  /** A history was cleared, by the user or by another one. */
  readonly clearHistory: (placeId: Id) => void;
}
