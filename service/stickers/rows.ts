import type { Id, MessageSticker, Path } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";

/** Whose packs these are; with two nulls they were made by staff and are there for everybody. */
export interface Owner {
  userId: Id | null;
  guildId: Id | null;
}

export interface PackRow extends Owner {
  id: Id;
  name: string;
  /** Packs of guilds stay within them. */
  shareSlug: string | null;
}

export interface StickerRow {
  id: Id;
  /** Null once it was deleted and only stays in the messages that carry it. */
  packId: Id | null;
  name: string | null;
  emoji: string | null;
  path: Path;
}

export interface InstalledRow {
  id: Id;
  packId: Id;
  userId: Id;
}

export const packs = defineTable<PackRow>("stickerPacks");
export const stickers = defineTable<StickerRow>("stickers");
/** Packs of others that a user has added to the own ones. */
export const installed = defineTable<InstalledRow>("installedStickerPacks");

/** A sticker as a message carries it. */
export function messageSticker(service: Service, stickerId: Id | null): MessageSticker | null {
  const sticker = stickerId && stickers(service).get(stickerId);
  if (!sticker) return null;
  const packSlug = packs(service).get(sticker.packId ?? 0)?.shareSlug;
  return { id: sticker.id, name: sticker.name ?? sticker.emoji ?? "", packSlug };
}
