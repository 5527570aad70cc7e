import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getPostComments } from "../../core/api/channelMessages";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import { withReadComments } from "./commentCount";
import type { FeedState } from "../../messages/feed/feedState";
import { CHANGE_EVENTS, toLiveChange } from "../../messages/feed/liveChanges";
import { openHistory } from "../../messages/feed/openHistory";
import { commentsKey } from "../../messages/outbox/destination";
import type { Destination } from "../../messages/outbox/destination";
import type { Outbox } from "../../messages/outbox/outboxStore";

/** So many are read with a post; of a longer talk only the newest. */
const COMMENTS_SHOWN = 100;

/** The comments of the one post that is open, as a feed holds its messages. */
export interface CommentsState extends Pick<
  FeedState,
  "messages" | "hasMore" | "loading" | "failed" | "loadingMore" | "pinnedMessages"
> {
  readonly postId: Id | null;
  /** What the list holds has been read, and isn't just a beginning. */
  readonly isRead: boolean;
  readonly open: (channelId: Id, postId: Id) => void;
  readonly close: () => void;
  readonly send: (text: string) => void;
}

interface Dependencies {
  gateway: Gateway;
  outbox: StoreApi<Outbox>;
  /** The posts of the channel, which tell how many comments each has. */
  posts: StoreApi<FeedState>;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

const NOTHING_OPEN = {
  postId: null,
  isRead: false,
  messages: [],
  hasMore: false,
  loading: false,
  failed: false,
  loadingMore: false,
  pinnedMessages: [],
} satisfies Partial<CommentsState>;

export function createComments({
  gateway,
  outbox,
  posts,
  clock = pageClock,
}: Dependencies): StoreApi<CommentsState> {
  let destination: Destination | null = null;
  let leave = (): void => {};

  const store = createStore<CommentsState>((set, get) => ({
    ...NOTHING_OPEN,
    open(channelId, postId) {
      get().close();
      set({ postId });
      destination = commentsOf(gateway, channelId, postId);
      leave = follow(destination, postId, { gateway, clock, get, set });
    },
    close() {
      leave();
      leave = () => {};
      destination = null;
      set(NOTHING_OPEN);
    },
    send(text) {
      const content = text.trim();
      if (!destination || !content) return;
      const newestId = get().messages.at(-1)?.id ?? null;
      outbox.getState().send(destination, { content, files: [] }, newestId);
      outbox.getState().write(destination.key, { text: "" });
    },
  }));
  store.subscribe(({ postId, isRead, messages, hasMore }) => {
    if (destination) outbox.getState().compare(destination, messages);
    if (!isRead) return;
    const read = { count: messages.length, hasMore };
    posts.setState((feed) => ({
      messages: feed.messages.map((post) =>
        post.id === postId ? withReadComments(post, read) : post,
      ),
    }));
  });
  return store;
}

/** A comment is a message of the channel that answers the post. */
function commentsOf(gateway: Gateway, channelId: Id, postId: Id): Destination {
  return {
    key: commentsKey(postId),
    room: `channel:${channelId}`,
    has: ({ replyTo }) => toId(replyTo?.id) === postId,
    page: (options) => getPostComments(postId, options),
    send({ content }) {
      gateway.emit("message.send", { channelId, content, replyToId: postId });
    },
  };
}

interface Follower {
  gateway: Gateway;
  clock: Clock;
  get: () => CommentsState;
  set: (changes: Partial<CommentsState>) => void;
}

/** Reads the comments and keeps them up to date until the result is called. */
function follow(
  { room, has, page }: Destination,
  postId: Id,
  { gateway, clock, get, set }: Follower,
): () => void {
  const history = openHistory({
    placeId: postId,
    clock,
    get,
    set,
    kind: {
      history: {
        // The reader comes back to a post seldom, and nothing is kept for that.
        kept: () => ({ page: null, pins: [] }),
        keepPage() {},
        keepPins() {},
        forget() {},
        page: (_, options) => page({ ...options, limit: COMMENTS_SHOWN }),
        pins: () => Promise.resolve([]),
        onRefused() {},
      },
    },
    reader: { isHeldAtEnd: () => true, inView: () => null },
    onNewestPage: () => set({ isRead: true }),
    onRefused: () => get().close(),
  });
  const ends = [
    listenTo(gateway, { connect: history.catchUp }),
    ...CHANGE_EVENTS.map((event) =>
      listenTo(gateway, {
        [`${room}:${event}`](payload) {
          const change = toLiveChange(event, payload);
          if (change && has?.(change.message as Message)) history.apply(change);
        },
      }),
    ),
    history.end,
  ];
  history.open();
  return () => ends.forEach((end) => end());
}
