import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getFriends } from "../api/friends";
import { refusalMessage } from "../api/refusal";
import type { EventSource } from "../gateway/listenTo";
import { listenTo } from "../gateway/listenTo";
import { reasonsOf } from "../recordFields";
import type { UserSummary } from "../records";
import type { SessionSource } from "../session/whileSignedIn";
import { whileSignedIn } from "../session/whileSignedIn";

/**
 * The user's friends, for every screen that lists them. The first one that asks loads them; from then on
 * the list follows the friends' events.
 */
export interface FriendsState {
  /** In the service's order. The known list is kept during a reload and after a failed one. */
  friends: readonly UserSummary[];
  isLoaded: boolean;
  loading: boolean;
  failure: FriendsFailure | null;
  /** Never fails. Asks the service only when the list is not known yet, or when forced. */
  load: (options?: { force?: boolean }) => Promise<void>;
  /** Follows the session until the result is called. */
  start: () => () => void;
}

export interface FriendsFailure {
  /** The service's message; null when there is none, and the screen shows a text of its own. */
  message: string | null;
}

interface Dependencies {
  gateway: EventSource;
  session: SessionSource;
}

const NOTHING_KNOWN = {
  friends: [],
  isLoaded: false,
  loading: false,
  failure: null,
} satisfies Partial<FriendsState>;

export function createFriends({ gateway, session }: Dependencies): StoreApi<FriendsState> {
  /** There is one request at a time. When the friends change during it, another one follows. */
  let running: Promise<void> | null = null;
  let isOutdated = false;
  let isWanted = false;
  /** Grows at each sign-out. An answer to a request from before is then dropped. */
  let visit = 0;

  return createStore<FriendsState>((set, get) => {
    async function ask(): Promise<void> {
      const during = visit;
      set({ loading: true });
      do {
        isOutdated = false;
        const answer = await request();
        if (visit !== during) return;
        set({ ...answer, loading: isOutdated });
      } while (isOutdated);
      running = null;
    }

    function reload(): void {
      if (isWanted) void get().load({ force: true });
    }

    function forget(): void {
      visit += 1;
      running = null;
      isWanted = false;
      set(NOTHING_KNOWN);
    }

    function followEvents(): () => void {
      let wasCut = false;
      const endListening = listenTo(gateway, {
        "friends.sync"(event?: { reason?: string | null; reasons?: string[] | null }) {
          // Sent when a friend enters or leaves a voice room, which does not change the list.
          const reasons = reasonsOf(event);
          if (reasons.length === 0 || reasons.some((reason) => reason !== "voice")) reload();
        },
        "friends.request.accepted": reload,
        "friends.friend.removed": reload,
        "friends.favorite.updated": reload,
        // Events sent while the connection was cut are lost.
        disconnect: () => (wasCut = true),
        connect: () => wasCut && reload(),
      });
      return () => {
        endListening();
        forget();
      };
    }

    return {
      ...NOTHING_KNOWN,
      load({ force = false } = {}) {
        isWanted = true;
        if (running) isOutdated ||= force;
        else if (force || !get().isLoaded) running = ask();
        return running ?? Promise.resolve();
      },
      start: () => whileSignedIn(session, followEvents),
    };
  });
}

async function request(): Promise<Partial<FriendsState>> {
  try {
    return { friends: await getFriends(), isLoaded: true, failure: null };
  } catch (error) {
    return { failure: { message: refusalMessage(error) } };
  }
}
