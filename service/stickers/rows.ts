import type { Id, MessageSticker, Path } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";

/** A pack belongs to a user or a guild; without either it was made by staff and is there for everybody. */
export interface PackRow {
  id: Id;
  name: string;
  shareSlug: string;
  userId: Id | null;
  guildId: Id | null;
}

export interface StickerRow {
  id: Id;
  packId: Id;
  name: string | null;
  emoji: string | null;
  path: Path;
}

export const packs = defineTable<PackRow>("stickerPacks");
export const stickers = defineTable<StickerRow>("stickers");

/** A sticker as a message carries it; none when it has been deleted since. */
export function messageSticker(service: Service, stickerId: Id | null): MessageSticker | null {
  const sticker = stickerId && stickers(service.world).get(stickerId);
  if (!sticker) return null;
  const packSlug = packs(service.world).get(sticker.packId)?.shareSlug;
  return { id: sticker.id, name: sticker.name ?? sticker.emoji ?? "", packSlug };
}
