import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { useFriends } from "../../core/people/FriendsProvider";
import { friendCandidates } from "./quickAccessCandidates";
import type { QuickAccessCandidates } from "./quickAccessCandidates";
import type { QuickAccessKind } from "./quickAccessPin";
import type { QuickAccessState } from "./quickAccessStore";

/** The friends, whom the whole client shares, and the servers, which only the bar asks for. */
export function useQuickAccessCandidates(
  store: StoreApi<QuickAccessState>,
): Readonly<Record<QuickAccessKind, QuickAccessCandidates>> {
  const { friends, isLoaded, loading, failure, load } = useFriends();
  const guilds = useStore(store, (state) => state.guilds);
  const loadGuilds = useStore(store, (state) => state.loadGuilds);
  return {
    friend: {
      items: friendCandidates(friends),
      loading,
      failed: failure !== null && !isLoaded,
      load,
    },
    guild: { ...guilds, load: loadGuilds },
  };
}
