import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getFriends } from "../api/friends";
import { createReading } from "../api/reading";
import type { Reading } from "../api/reading";
import type { EventSource } from "../gateway/listenTo";
import { listenTo } from "../gateway/listenTo";
import { reasonsOf } from "../recordFields";
import type { Sync } from "../recordFields";
import type { UserSummary } from "../records";

/**
 * The user's friends, for every screen that lists them. The first one that asks loads them; from then on
 * the list follows the friends' events.
 */
export interface FriendsState extends Pick<
  Reading<readonly UserSummary[]>,
  "isLoaded" | "loading" | "reload"
> {
  /** In the service's order. */
  friends: readonly UserSummary[];
  failure: FriendsFailure | null;
  /** Asks the service only when the list is not known yet. */
  load: () => Promise<boolean>;
  /** Follows the gateway until the result is called. */
  start: () => () => void;
}

export interface FriendsFailure {
  /** The service's message; null when there is none, and the screen shows a text of its own. */
  message: string | null;
}

export function createFriends(gateway: EventSource): StoreApi<FriendsState> {
  const list = createReading<readonly UserSummary[]>({
    initial: [],
    read: getFriends,
    failure: "",
  });
  const { loadOnce, reload } = list.getState();

  function start(): () => void {
    return listenTo(gateway, {
      "friends.sync"(event?: Sync) {
        // Sent when a friend enters or leaves a voice room, which does not change the list.
        const reasons = reasonsOf(event);
        if (reasons.length === 0 || reasons.some((reason) => reason !== "voice")) reload();
      },
      "friends.request.accepted": reload,
      "friends.friend.removed": reload,
      "friends.favorite.updated": reload,
      connect: reload,
    });
  }

  return createStore<FriendsState>((set) => {
    list.subscribe(({ value: friends, isLoaded, loading, error }) =>
      set({
        friends,
        isLoaded,
        loading,
        failure: error === null ? null : { message: error || null },
      }),
    );
    return {
      friends: [],
      isLoaded: false,
      loading: true,
      failure: null,
      load: loadOnce,
      reload,
      start,
    };
  });
}
