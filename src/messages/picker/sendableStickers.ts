import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { isRefused } from "../../core/api/refusal";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { keepUnchanged } from "../../core/keepUnchanged";
import { toId } from "../../core/recordFields";
import type { Id, Sticker } from "../../core/records";

/** The stickers that the user may send where the composer stands. */
export interface SendableStickersState {
  /** In the order of their sources, none twice. */
  readonly stickers: readonly Sticker[];
  /** There are none to show yet. */
  readonly loading: boolean;

  /** Another place takes other stickers. */
  loadFrom(sources: readonly StickerSource[]): void;
  /** Fails with the service's refusal; what was there stays. */
  load(): Promise<void>;
}

/** What the service could not tell is asked for again after this time. */
const RETRY_MS = 5000;

type StickerSource = () => Promise<Sticker[]>;

export function createSendableStickers(clock: Clock = pageClock): StoreApi<SendableStickersState> {
  let sources: readonly StickerSource[] = [];
  /** Loads are numbered: an answer counts unless a later load has had one. */
  let begun = 0;
  let answered = 0;

  const store = createStore<SendableStickersState>((set, get) => ({
    stickers: [],
    loading: false,
    loadFrom(next) {
      sources = next;
      begun += 1;
      answered = begun;
      set({ stickers: [], loading: false });
      // Without a message of its own, a failure belongs to those that nobody caught and are reported.
      void get().load();
    },
    async load() {
      if (sources.length === 0) return;
      begun += 1;
      const load = begun;
      set({ loading: get().stickers.length === 0 });
      try {
        const read = await stickersFrom(sources);
        if (load <= answered) return;
        answered = load;
        set({ stickers: keepUnchanged(get().stickers, read), loading: false });
      } catch (error) {
        if (load === begun) {
          // With nothing to show yet it is still on its way: none is said to be there only after an answer.
          const isAwaited = !isRefused(error);
          set({ loading: isAwaited && get().stickers.length === 0 });
          if (isAwaited) clock.after(RETRY_MS, () => void tryAgain(load));
        }
        throw error;
      }
    },
  }));

  async function tryAgain(failed: number): Promise<void> {
    if (failed !== begun) return;
    await store
      .getState()
      .load()
      .catch(() => {
        // The first failure was reported, and the next attempt is on its way.
      });
  }

  return store;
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
