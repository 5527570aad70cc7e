import {
  filterEmojiCatalog,
  filterStickersByQuery,
  getStickerDisplayEmoji,
} from "../../core/api/stickerSearch";
import type { Sticker } from "../../core/records";
import { EMOJI_CATALOG, normalizeEmojiList } from "./emojiCatalog";

export type PickerTab = "emoji" | "stickers";
type StickerGroup = readonly [packName: string, stickers: readonly Sticker[]];

/** What the picker lists for its tab and search. */
export interface PickerLists {
  emojiList: readonly string[];
  stickers: readonly Sticker[];
  recentStickers: readonly Sticker[];
  stickerGroups: readonly StickerGroup[];
}

export function pickerLists(options: {
  tab: PickerTab | null;
  search: string;
  /** All that the user may send here. */
  stickers: readonly Sticker[];
  recentStickers: readonly Sticker[];
}): PickerLists {
  const { tab, search, recentStickers } = options;
  const available = new Set(options.stickers.map(({ id }) => id));
  const stickers = filterStickersByQuery(options.stickers, search);
  return {
    emojiList: filterEmojiCatalog(EMOJI_CATALOG, tab === "stickers" ? "" : search),
    stickers,
    recentStickers: filterStickersByQuery(
      recentStickers.filter(({ id }) => available.has(id)),
      search,
    ),
    stickerGroups: groupStickersByPack(stickers),
  };
}

/** Packs in the order in which their first stickers come. */
function groupStickersByPack(stickers: readonly Sticker[] | null | undefined): StickerGroup[] {
  const groups = new Map<string, Sticker[]>();
  for (const sticker of stickers ?? []) {
    const packName = packNameOf(sticker);
    const group = groups.get(packName);
    if (group) group.push(sticker);
    else groups.set(packName, [sticker]);
  }
  return [...groups];
}

export function packNameOf(sticker: Sticker): string {
  return sticker.packName?.trim() || "Стикеры";
}

const MAX_SUGGESTIONS = 6;

/** The stickers for the emoji that the typed text ends with. */
export function suggestStickers(text: string, stickers: readonly Sticker[]): Sticker[] {
  const emoji = matchTrailingEmoji(text, stickers.map(getStickerDisplayEmoji));
  return emoji
    ? stickers
        .filter((sticker) => getStickerDisplayEmoji(sticker) === emoji)
        .slice(0, MAX_SUGGESTIONS)
    : [];
}

/** The longest wins: an emoji with a selector ends with none of its shorter spellings. */
export function matchTrailingEmoji(text: string, emojiList: readonly string[]): string {
  const typed = text.trimEnd();
  if (!typed) {
    return "";
  }
  return normalizeEmojiList(emojiList)
    .filter((emoji) => typed.endsWith(emoji))
    .reduce((longest, emoji) => (emoji.length > longest.length ? emoji : longest), "");
}
