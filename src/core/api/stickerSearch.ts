/*
 * Joins a sticker's texts into one lower-case line and looks for the query in it; also picks the
 * sign shown for a sticker and writes a pack's share link. Sticker texts, queries and slugs are
 * trimmed first, so null, undefined and blanks all count as empty.
 */
import type { Sticker } from "../records";
import { linkForOthers } from "./baseAddresses";

type StickerTexts = Pick<Sticker, "emoji" | "name" | "packName">;

export function getStickerDisplayEmoji(sticker: StickerTexts): string {
  return trimmed(sticker.emoji) || trimmed(sticker.name) || "🙂";
}

export function buildStickerSearchValue(sticker: StickerTexts): string {
  // Without an emoji the name stands twice: "мурка мурка коты". A query may span two fields, as
  // "мурка коты" does.
  return [getStickerDisplayEmoji(sticker), trimmed(sticker.name), trimmed(sticker.packName)]
    .filter(Boolean)
    .join(" ")
    .toLowerCase();
}

export function filterEmojiCatalog(emojiList: readonly string[], query: string): readonly string[] {
  const wanted = trimmed(query);
  return wanted ? emojiList.filter((emoji) => emoji.includes(wanted)) : emojiList;
}

export function filterStickersByQuery<T extends StickerTexts>(
  stickers: readonly T[],
  query: string,
): readonly T[] {
  const wanted = trimmed(query).toLowerCase();
  if (!wanted) return stickers;
  return stickers.filter((sticker) => buildStickerSearchValue(sticker).includes(wanted));
}

export function buildStickerPackShareLink(shareSlug: string | null | undefined): string {
  const slug = trimmed(shareSlug);
  if (!slug) return "";
  return linkForOthers(`/dm?view=stickers&pack=${encodeURIComponent(slug)}`);
}

function trimmed(text: string | null | undefined): string {
  return (text ?? "").trim();
}
