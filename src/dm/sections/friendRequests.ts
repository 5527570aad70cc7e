/*
 * Keeps the friend requests of both directions in step with the service. A single reading holds
 * all entries, each marked with its direction; gateway events and successful answers edit that
 * reading, and a subscription splits it into the two lists of the public store. Reading again is
 * asked for by the caller, by a sync event or by a new connection. Nothing is read or followed
 * until start is called.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import {
  acceptFriendRequest,
  getFriends,
  getIncomingFriendRequests,
  getOutgoingFriendRequests,
  rejectFriendRequest,
} from "../../core/api/friends";
import { removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import { sendOnce } from "../../core/api/sendOnce";
import { listenTo } from "../../core/gateway/listenTo";
import type { EventSource } from "../../core/gateway/listenTo";
import type { FriendsState } from "../../core/people/friendsStore";
import { toId } from "../../core/recordFields";
import type { FriendRequest, Id } from "../../core/records";

/** Friendships that wait for an answer, on either side. */
export interface FriendRequests {
  incoming: readonly FriendRequest[];
  outgoing: readonly FriendRequest[];
  loading: boolean;
  /** Why the lists could not be read. */
  error: string | null;
  /** The requests that are being answered now. */
  answering: ReadonlySet<Id>;
  answerError: string | null;
  accept: (requestId: Id) => Promise<unknown>;
  reject: (requestId: Id) => Promise<unknown>;
  reload: () => void;
  /** Follows the gateway until the result is called. */
  start: () => () => void;
}

interface Dependencies {
  gateway: EventSource;
  friends: { getState(): Pick<FriendsState, "reload"> };
}

type Direction = "incoming" | "outgoing";
interface Entry {
  direction: Direction;
  request: FriendRequest;
}
/**
 * Events arrive unchecked, so both the event and its request may be absent; insert then does
 * nothing.
 */
type RequestEvent = { request?: FriendRequest | null } | undefined;

export function createFriendRequests(dependencies: Dependencies): StoreApi<FriendRequests> {
  const { gateway, friends } = dependencies;
  // Both sides are one list: when either can't be read, neither changes.
  const list = createReading<readonly Entry[]>({
    initial: [],
    // Promise.all rejects when either request fails, so half a list is never returned.
    async read() {
      const [incoming, outgoing] = await Promise.all([
        getIncomingFriendRequests(),
        getOutgoingFriendRequests(),
      ]);
      return [...incoming.map(directed("incoming")), ...outgoing.map(directed("outgoing"))];
    },
    failure: "Не удалось загрузить запросы.",
  });
  // Edits must go through change: the public lists are derived from this reading and would be
  // overwritten at its next update.
  const { load, reload, change } = list.getState();

  const store = createStore<FriendRequests>((set) => {
    // Attempts are kept by request id, so different requests can be answered side by side, each
    // with its own place in answering.
    const answer = attemptsByKey<Id>({
      showRunning: (answering) => set({ answering }),
      showError: (answerError) => set({ answerError }),
    });

    function remove(requestId: unknown): void {
      change((entries) => entries.filter(({ request }) => request.id !== toId(requestId)));
    }

    const insert = (direction: Direction) => (event: RequestEvent) => {
      const request = event?.request;
      if (!request) return;
      const entry = directed(direction)(request);
      change((entries) => {
        // Sought by id across both directions, so a request never stands on both sides. With 2, 1,
        // 3 listed, a new 1 takes the second place and a 4 goes to the front.
        const place = entries.findIndex((one) => one.request.id === request.id);
        return place < 0 ? [entry, ...entries] : entries.with(place, entry);
      });
    };

    /** Without an answer the friends tell whether it was accepted. */
    function acceptOnce(requestId: Id): Promise<void | null> {
      // Looked up before sending, because an event may remove the request while the reply is
      // awaited and the sender's id is needed afterwards.
      const asking = list.getState().value.find(({ request }) => request.id === requestId);
      return sendOnce({
        send: () => acceptFriendRequest(requestId),
        isDone: async () =>
          (await getFriends()).some(({ id }) => id === asking?.request.fromUser.id),
      });
    }

    function start(): () => void {
      // The accepted event carries the whole request, the rejected one only its id.
      const endListening = listenTo(gateway, {
        "friends.request.incoming": insert("incoming"),
        "friends.request.outgoing": insert("outgoing"),
        "friends.request.accepted": (event: RequestEvent) => remove(event?.request?.id),
        "friends.request.rejected": (event?: { requestId?: Id }) => remove(event?.requestId),
        "friends.sync": reload,
        connect: reload,
      });
      // Comes after the listening has begun, so an event that arrives during the first read is not
      // missed.
      void load();
      return endListening;
    }

    return {
      incoming: [],
      outgoing: [],
      loading: true,
      error: null,
      answering: new Set(),
      answerError: null,
      accept: (requestId) =>
        answer(requestId, () => acceptOnce(requestId), {
          failure: "Не удалось принять запрос.",
          // Only acceptance changes the friends, so they are reloaded here and not after a
          // rejection.
          take() {
            remove(requestId);
            friends.getState().reload();
          },
        }),
      reject: (requestId) =>
        answer(requestId, () => removeOnce(() => rejectFriendRequest(requestId)), {
          failure: "Не удалось отклонить запрос.",
          // The gateway may report the same rejection too; removing an id that is already gone
          // changes nothing.
          take: () => remove(requestId),
        }),
      reload,
      start,
    };
  });

  // Writes only the fields that come from the reading, so a reload leaves the running answers and
  // their error alone.
  list.subscribe(({ value, loading, error }) => {
    const inDirection = (wanted: Direction) =>
      value.filter(({ direction }) => direction === wanted).map(({ request }) => request);
    store.setState({
      incoming: inDirection("incoming"),
      outgoing: inDirection("outgoing"),
      loading,
      error,
    });
  });
  return store;
}

/**
 * Defined last but used above only inside functions, which run once the module has been evaluated.
 */
const directed =
  (direction: Direction) =>
  (request: FriendRequest): Entry => ({ direction, request });
