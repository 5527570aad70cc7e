/*
 * Brings friends and servers into one shape, so that the menu can draw, load and retry either kind
 * with the same code.
 */
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { useFriends } from "../../core/people/FriendsProvider";
import { friendCandidates } from "./quickAccessCandidates";
import type { QuickAccessCandidates } from "./quickAccessCandidates";
import type { QuickAccessKind } from "./quickAccessPin";
import type { QuickAccessState } from "./quickAccessStore";

/** What can be pinned: friends from the shared list, servers from the store of the pins. */
export function useQuickAccessCandidates(
  store: StoreApi<QuickAccessState>,
): Readonly<Record<QuickAccessKind, QuickAccessCandidates>> {
  const { friends, isLoaded, loading, failure, load } = useFriends();
  // The inner call takes the servers' own store out of the state; the outer one subscribes to its
  // value, loading and error.
  const guilds = useStore(useStore(store, (state) => state.guilds));
  return {
    friend: {
      items: friendCandidates(friends),
      loading,
      failed: failure !== null && !isLoaded,
      load,
    },
    guild: {
      items: guilds.value,
      loading: guilds.loading,
      failed: guilds.error !== null,
      // A non-empty list counts as known; an empty or failed one is asked for again.
      load: async () => guilds.value.length > 0 || guilds.load(),
    },
  };
}
