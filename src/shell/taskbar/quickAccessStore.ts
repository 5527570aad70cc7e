/*
 * Holds one user's pins in memory and in storage, together with the reading of that user's
 * servers. A change starts from the newest stored pins, then sets the state and writes the result,
 * so this tab doesn't overwrite another tab's pins with its own older list.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getMyGuilds } from "../../core/api/guilds";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { guildCandidates } from "./quickAccessCandidates";
import type { QuickAccessCandidate } from "./quickAccessCandidates";
import { normalizeQuickAccessItem, QUICK_ACCESS_LIMIT, storedQuickAccess } from "./quickAccessPin";
import type { QuickAccessItem, QuickAccessKind } from "./quickAccessPin";

export interface QuickAccessState {
  pins: readonly QuickAccessItem[];
  /** The user's servers, known once the menu has asked for them. */
  guilds: StoreApi<Reading<readonly QuickAccessCandidate[]>>;
  pin: (kind: QuickAccessKind, candidate: QuickAccessCandidate) => void;
  unpin: (id: string) => void;
}

export function createQuickAccessStore(userId: Id): StoreApi<QuickAccessState> {
  const stored = storedQuickAccess(userId);

  return createStore<QuickAccessState>((set, get) => {
    const guilds = createReading<readonly QuickAccessCandidate[]>({
      initial: [],
      read: async () => guildCandidates(listOf(await getMyGuilds())),
      failure: "",
    });

    /** Another tab may have changed them meanwhile. */
    function newestPins(): readonly QuickAccessItem[] {
      // Falls back to the pins in memory when storage has no usable list.
      return stored.read() ?? get().pins;
    }

    function changePins(pins: readonly QuickAccessItem[]): void {
      set({ pins });
      stored.write(pins);
    }

    const pins = stored.read() ?? [];
    // What could not be read is put right at once.
    stored.write(pins);
    return {
      pins,
      guilds,

      pin(kind, { refId, name, avatar }) {
        // Goes through the same check as stored pins, so both get the same id and defaults; null
        // means the refId was turned down, and nothing changes.
        const pin = normalizeQuickAccessItem({
          kind,
          refId,
          label: name || `ID ${refId}`,
          avatar,
        });
        const pins = newestPins();
        if (pin && !pins.some(({ id }) => id === pin.id)) {
          // The new pin goes last, so with 6 pins already there it is the seventh and is cut off,
          // while the earlier ones stay.
          changePins([...pins, pin].slice(0, QUICK_ACCESS_LIMIT));
        }
      },

      // An unknown id removes nothing, but the newest stored pins are still taken over into the
      // state.
      unpin: (pinId) => changePins(newestPins().filter(({ id }) => id !== pinId)),
    };
  });
}
