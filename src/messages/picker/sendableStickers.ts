import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { toId } from "../../core/recordFields";
import type { Id, Sticker } from "../../core/records";

/** The stickers that the user may send where the composer stands. */
export interface SendableStickersState {
  /** In the order of their sources, none twice. */
  readonly stickers: readonly Sticker[];
  readonly loading: boolean;
  /** A load has ended, well or not: the next one must be forced. */
  readonly loaded: boolean;

  /** Another place takes other stickers. */
  loadFrom(sources: readonly StickerSource[]): void;
  /** Fails with the service's refusal; what was there stays. */
  load(options?: { force?: boolean }): Promise<void>;
}

export type StickerSource = () => Promise<Sticker[]>;

export function createSendableStickers(): StoreApi<SendableStickersState> {
  let sources: readonly StickerSource[] = [];
  /** The load whose answer counts. */
  let latest: object | null = null;

  return createStore<SendableStickersState>((set, get) => ({
    stickers: [],
    loading: false,
    loaded: false,
    loadFrom(next) {
      sources = next;
      latest = null;
      set({ stickers: [], loading: false, loaded: false });
      // Without a message of its own, a failure belongs to those that nobody caught and are reported.
      void get().load();
    },
    async load({ force = false } = {}) {
      const { loading, loaded } = get();
      if (sources.length === 0 || ((loading || loaded) && !force)) {
        return;
      }
      const load = {};
      latest = load;
      set({ loading: true });
      try {
        const stickers = await stickersFrom(sources);
        if (latest === load) set({ stickers });
      } finally {
        if (latest === load) set({ loading: false, loaded: true });
      }
    },
  }));
}

async function stickersFrom(sources: readonly StickerSource[]): Promise<Sticker[]> {
  const lists = await Promise.all(sources.map((source) => source()));
  const byId = new Map<Id, Sticker>();
  for (const sticker of lists.flatMap((list) => (Array.isArray(list) ? list : []))) {
    const id = toId(sticker.id);
    if (id !== null && !byId.has(id)) byId.set(id, sticker);
  }
  return [...byId.values()];
}
