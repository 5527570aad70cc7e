import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import {
  acceptFriendRequest,
  getIncomingFriendRequests,
  getOutgoingFriendRequests,
  rejectFriendRequest,
  sendFriendRequest,
} from "../core/api/friends";
import { removeOnce } from "../core/api/listedOnce";
import { newestReply } from "../core/api/newestReply";
import type { FriendsState } from "../core/people/friendsStore";
import type { Id } from "../core/records";
import { friendStatusOf } from "./friendship";
import type { FriendStatus } from "./friendship";

/** What is between the signed-in user and one other person, and what he answers or asks. */
export interface FriendshipState extends AttemptState {
  /** Null until it is known. */
  friendship: FriendStatus | null;
  addFriend: (username: string) => Promise<void>;
  /** These answer a request of the other's; without one they do nothing. */
  acceptFriend: () => Promise<void>;
  declineFriend: () => Promise<void>;
  /** Reads the state, and again whenever the list of friends changes, until the result is called. */
  start: () => () => void;
}

const UNREADABLE = "Не удалось загрузить статус друзей.";

export function createFriendship(
  userId: Id,
  friends: StoreApi<FriendsState>,
): StoreApi<FriendshipState> {
  /** For each reading and each answer: what was asked for before is then outdated. */
  const begin = newestReply();

  return createStore<FriendshipState>((set, get) => {
    async function read(): Promise<void> {
      const isCurrent = begin();
      const isRead = await attempt(readStatus, {
        isCurrent,
        // Only an answer keeps the buttons busy.
        show: ({ error }) => set({ error }),
        failure: UNREADABLE,
        take: (friendship) => set({ friendship }),
      });
      if (isRead || !isCurrent()) return;
      const { isLoaded, failure } = friends.getState();
      // The list of friends is shared, and knows itself why it could not be read.
      set({
        friendship: { state: "none" },
        ...(!isLoaded && { error: failure?.message ?? UNREADABLE }),
      });
    }

    async function readStatus(): Promise<FriendStatus> {
      const [incoming, outgoing] = await Promise.all([
        getIncomingFriendRequests(),
        getOutgoingFriendRequests(),
        friends.getState().load(),
      ]);
      const { isLoaded, friends: list } = friends.getState();
      if (!isLoaded) throw new Error("The friends are not known.");
      return friendStatusOf(userId, { friends: list, incoming, outgoing });
    }

    async function answer(request: () => Promise<FriendStatus>, failure: string): Promise<void> {
      if (get().busy) return;
      const isCurrent = begin();
      await attempt(request, {
        show: set,
        failure,
        take(friendship) {
          // Unless the card has gone, or the friends' own events were faster.
          if (isCurrent()) set({ friendship });
        },
      });
    }

    async function answerRequest(
      send: (requestId: Id) => Promise<void>,
      state: "friend" | "none",
      failure: string,
    ): Promise<void> {
      const { friendship } = get();
      const requestId = friendship?.state === "incoming" ? friendship.requestId : null;
      if (requestId === null) return;
      await answer(async () => {
        await removeOnce(() => send(requestId));
        return { state };
      }, failure);
    }

    return {
      busy: false,
      error: null,
      friendship: null,
      addFriend: (username) =>
        answer(
          async () => ({ state: "outgoing", requestId: await sendFriendRequest(username) }),
          "Не удалось обновить друзей.",
        ),
      acceptFriend: () =>
        answerRequest(acceptFriendRequest, "friend", "Не удалось обновить друзей."),
      declineFriend: () =>
        answerRequest(rejectFriendRequest, "none", "Не удалось отклонить запрос."),
      start() {
        void read();
        const stopFollowing = friends.subscribe((now, before) => {
          if (before.isLoaded && now.friends !== before.friends) void read();
        });
        return () => {
          begin();
          stopFollowing();
        };
      },
    };
  });
}
