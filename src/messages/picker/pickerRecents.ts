import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { toId } from "../../core/recordFields";
import type { IdLike } from "../../core/recordFields";
import type { Id, Sticker } from "../../core/records";
import { storedRecord } from "../../core/storedPreference";
import { storedTextOf } from "./storedTextOf";

const STORAGE_PREFIX = "picker-recents:v1";
const MAX_RECENT_EMOJIS = 40;
const MAX_RECENT_STICKERS = 30;

/** What a user took from the pickers last, the latest first; stored for each user. */
interface PickerRecents {
  emojis: readonly string[];
  stickers: readonly Sticker[];
}

export interface PickerRecentsState {
  readonly recentEmojis: readonly string[];
  readonly recentStickers: readonly Sticker[];
  pushEmoji(emoji: string): void;
  pushSticker(sticker: Sticker): void;
  /** Forgets the stickers that the user can't send any more. */
  pruneStickers(validStickerIds: readonly Id[]): void;
}

const stores = new Map<string, StoreApi<PickerRecentsState>>();

/** A user's recents, the same for every picker on the page; those of a guest without an id. */
export function pickerRecentsOf(userId: IdLike): StoreApi<PickerRecentsState> {
  const key = buildStorageKey(userId);
  let store = stores.get(key);
  if (!store) {
    store = createPickerRecents(key);
    stores.set(key, store);
  }
  return store;
}

function createPickerRecents(key: string): StoreApi<PickerRecentsState> {
  // Null where nothing is kept: this page alone knows then what was picked.
  const stored = storedRecord<PickerRecents | null>({
    key,
    parse: (recents) => (recents === null ? null : normalizeState(recents)),
  });
  return createStore<PickerRecentsState>((set, get) => {
    /** Another tab may have added some meanwhile. */
    const known = (): PickerRecents => {
      const { recentEmojis: emojis, recentStickers: stickers } = get();
      return stored.read() ?? { emojis, stickers };
    };
    const change = (recents: PickerRecents): void => {
      set({ recentEmojis: recents.emojis, recentStickers: recents.stickers });
      stored.write(recents);
    };
    const first = stored.read() ?? normalizeState(null);
    return {
      recentEmojis: first.emojis,
      recentStickers: first.stickers,
      pushEmoji(emoji) {
        const text = storedTextOf(emoji);
        const { emojis, stickers } = known();
        if (text) change({ emojis: uniqueEmojis([text, ...emojis]), stickers });
      },
      pushSticker(sticker) {
        const record = normalizeSticker(sticker);
        const { emojis, stickers } = known();
        if (record) change({ emojis, stickers: uniqueStickers([record, ...stickers]) });
      },
      pruneStickers(validStickerIds) {
        const valid = new Set(validStickerIds.map(toId));
        const { emojis, stickers } = known();
        const left = stickers.filter(({ id }) => valid.has(id));
        if (left.length < stickers.length) change({ emojis, stickers: left });
      },
    };
  });
}

function buildStorageKey(userId: IdLike): string {
  return `${STORAGE_PREFIX}:${toId(userId) ?? "guest"}`;
}

/** Valid recents of whatever was stored. */
export function normalizeState(raw: unknown): PickerRecents {
  const { emojis, stickers } = (raw ?? {}) as { emojis?: unknown; stickers?: unknown };
  return {
    emojis: uniqueEmojis(listFrom(emojis).map(storedTextOf)),
    stickers: uniqueStickers(
      listFrom(stickers)
        .map(normalizeSticker)
        .filter((sticker) => sticker !== null),
    ),
  };
}

/** A sticker as the recents keep it; null without an id or a picture. */
function normalizeSticker(value: unknown): Sticker | null {
  const fields = (value ?? {}) as Record<keyof Sticker, unknown>;
  const id = toId(fields.id);
  const url = storedTextOf(fields.url);
  if (id === null || !url) {
    return null;
  }
  const name = storedTextOf(fields.name);
  return {
    id,
    name: name || `sticker-${id}`,
    emoji: storedTextOf(fields.emoji) || name || "🙂",
    url,
    packName: storedTextOf(fields.packName) || "Стикеры",
    packSlug: storedTextOf(fields.packSlug),
  };
}

function uniqueEmojis(emojis: readonly string[]): string[] {
  return uniqueBy(emojis, (emoji) => emoji, MAX_RECENT_EMOJIS);
}

function uniqueStickers(stickers: readonly Sticker[]): Sticker[] {
  return uniqueBy(stickers, ({ id }) => id, MAX_RECENT_STICKERS);
}

/** The first item of each key, in order; items without a key drop out. */
function uniqueBy<T>(items: readonly T[], getKey: (item: T) => unknown, limit = Infinity): T[] {
  const first = new Map<string, T>();
  for (const item of items) {
    const key = storedTextOf(getKey(item));
    if (key && !first.has(key)) first.set(key, item);
  }
  return [...first.values()].slice(0, limit);
}

function listFrom(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
