import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { getGuildStickers } from "../../core/api/guildStickers";
import { getGlobalStickers } from "../../core/api/stickers";
import { toId } from "../../core/recordFields";
import type { Id, Sticker } from "../../core/records";

/** The stickers that the user may send where the composer stands. */
export interface SendableStickersState {
  /** The guild's own first, none twice. */
  readonly stickers: readonly Sticker[];
  readonly loading: boolean;
  /** A load has ended, well or not: the next one must be forced. */
  readonly loaded: boolean;

  /** Loads the stickers of a guild and those for everywhere; null for none. */
  openGuild(guildId: Id | null): void;
  /** Loads those for everywhere, which is all that a dialog takes. */
  openDialogs(): void;
  /** Fails with the service's refusal; what was there stays. */
  load(options?: { force?: boolean }): Promise<void>;
}

type Place = Id | "dialogs" | null;

export function createSendableStickers(): StoreApi<SendableStickersState> {
  let place: Place = null;
  /** The load whose answer counts. */
  let latest: object | null = null;

  return createStore<SendableStickersState>((set, get) => {
    function open(nextPlace: Place): void {
      if (nextPlace === place) {
        return;
      }
      place = nextPlace;
      latest = null;
      set({ stickers: [], loading: false, loaded: false });
      // Without a message of its own, a failure belongs to those that nobody caught and are reported.
      void get().load();
    }

    return {
      stickers: [],
      loading: false,
      loaded: false,
      openGuild: open,
      openDialogs: () => open("dialogs"),
      async load({ force = false } = {}) {
        const { loading, loaded } = get();
        if (place === null || ((loading || loaded) && !force)) {
          return;
        }
        const load = {};
        latest = load;
        set({ loading: true });
        try {
          const stickers = await requestStickers(place);
          if (latest === load) set({ stickers });
        } finally {
          if (latest === load) set({ loading: false, loaded: true });
        }
      },
    };
  });
}

async function requestStickers(place: Id | "dialogs"): Promise<Sticker[]> {
  const lists = await Promise.all([
    place === "dialogs" ? [] : getGuildStickers(place),
    getGlobalStickers(),
  ]);
  const byId = new Map<Id, Sticker>();
  for (const sticker of lists.flatMap((list) => (Array.isArray(list) ? list : []))) {
    const id = toId(sticker.id);
    if (id !== null && !byId.has(id)) byId.set(id, sticker);
  }
  return [...byId.values()];
}
