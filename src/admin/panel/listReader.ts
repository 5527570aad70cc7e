import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { newestReply } from "../../core/api/newestReply";

/** A list from the service, and how its reading stands. */
export interface ReadList<Item> extends AttemptState {
  readonly items: readonly Item[];
}

export const NOTHING_READ: ReadList<never> = { items: [], busy: false, error: null };

interface Options<Item> {
  get: () => ReadList<Item>;
  set: (list: ReadList<Item>) => void;
  failure: string;
  /** When it fails, nothing stays that was found for another text. */
  isSearch?: boolean;
  onRead?: (items: readonly Item[]) => void;
}

interface ListReader<Item> {
  /** Never fails. */
  read: (request: () => Promise<Item[]>) => Promise<void>;
  /** For what the service has changed in some of them: a reading under way may be older, and begins anew. */
  change: (update: (items: readonly Item[]) => readonly Item[]) => void;
  /** Nothing is asked for any more, and nothing shows. */
  clear: () => void;
}

/** For lists that are asked for again and again: only the reply to the newest request shows. */
export function listReader<Item>({
  get,
  set,
  failure,
  isSearch,
  onRead,
}: Options<Item>): ListReader<Item> {
  const begin = newestReply();
  let newest: () => Promise<Item[]>;

  async function read(request: typeof newest): Promise<void> {
    newest = request;
    await attempt(request, {
      failure,
      isCurrent: begin(),
      show: (state) => set({ items: isSearch && state.error ? [] : get().items, ...state }),
      take(items) {
        set({ ...get(), items });
        onRead?.(items);
      },
    });
  }

  return {
    read,
    change(update) {
      set({ ...get(), items: update(get().items) });
      if (get().busy) void read(newest);
    },
    clear() {
      begin();
      set(NOTHING_READ);
    },
  };
}
