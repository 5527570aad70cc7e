import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getMyGuilds } from "../../core/api/guilds";
import { listOf } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { guildCandidates } from "./quickAccessCandidates";
import type { QuickAccessCandidate, QuickAccessCandidates } from "./quickAccessCandidates";
import { normalizeQuickAccessItem, QUICK_ACCESS_LIMIT, storedQuickAccess } from "./quickAccessPin";
import type { QuickAccessItem, QuickAccessKind } from "./quickAccessPin";

export interface QuickAccessState {
  pins: readonly QuickAccessItem[];
  /** The user's servers, known once the menu has asked for them. */
  guilds: Omit<QuickAccessCandidates, "load">;
  /** Shows the pins of that user; null for nobody, which leaves the stored pins alone. */
  openFor: (userId: Id | null) => void;
  pin: (kind: QuickAccessKind, candidate: QuickAccessCandidate) => void;
  unpin: (id: string) => void;
  /** Asks the service only while none are known. */
  loadGuilds: () => Promise<void>;
}

const NO_GUILDS: QuickAccessState["guilds"] = { items: [], loading: false, failed: false };

export function createQuickAccessStore(): StoreApi<QuickAccessState> {
  return createStore<QuickAccessState>((set, get) => {
    let userId: Id | null = null;

    /** Another tab may have changed them meanwhile. */
    function newestPins(): readonly QuickAccessItem[] {
      return storedQuickAccess(userId).read() ?? get().pins;
    }

    function changePins(pins: readonly QuickAccessItem[]): void {
      set({ pins });
      storedQuickAccess(userId).write(pins);
    }

    return {
      pins: [],
      guilds: NO_GUILDS,

      openFor(nextUserId) {
        if (nextUserId !== userId) {
          userId = nextUserId;
          set({ guilds: NO_GUILDS });
        }
        if (userId === null) {
          set({ pins: [] });
        } else {
          // What could not be read is put right at once.
          changePins(storedQuickAccess(userId).read() ?? []);
        }
      },

      pin(kind, { refId, name, avatar }) {
        const pin = normalizeQuickAccessItem({
          kind,
          refId,
          label: name || `ID ${refId}`,
          avatar,
        });
        const pins = newestPins();
        if (pin && !pins.some(({ id }) => id === pin.id)) {
          changePins([...pins, pin].slice(0, QUICK_ACCESS_LIMIT));
        }
      },

      unpin: (pinId) => changePins(newestPins().filter(({ id }) => id !== pinId)),

      async loadGuilds() {
        const { items, loading } = get().guilds;
        if (items.length > 0 || loading) {
          return;
        }
        const askedFor = userId;
        set({ guilds: { items, loading: true, failed: false } });
        const found = await getMyGuilds().then(listOf, () => null);
        if (askedFor === userId) {
          const guilds = found && guildCandidates(found);
          set({ guilds: { items: guilds ?? [], loading: false, failed: !guilds } });
        }
      },
    };
  });
}
