/*
 * Holds the rules for packs and stickers that users, guilds and staff have in common. An Owner
 * picks out a set of packs, and a sticker belongs to an owner only through its pack. An upload
 * reads and stores the picture first, then checks the pack and the limit, and ends in addSticker.
 * Removing a pack lets go of its stickers too, but a sticker already sent keeps its row and file.
 * What may be sent is decided by requireUsable, from the guild's packs and those of packsFor.
 */
import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { Id, Sticker } from "../../src/core/records";
import type { User } from "../accounts/users";
import type { Call } from "../kernel/api";
import { aName, aText } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { readPicture, STICKER_LIMIT, storePicture } from "../kernel/uploads";
import { dms } from "../dialogs/rows";
import { messages } from "../guilds/messages";
import { dropUpload } from "../messages/attachments";
import { installed, packs, stickers, type Owner, type PackRow, type StickerRow } from "./rows";

/** Packs are addressed by name, and browsers drop "." and ".." from an address. */
export const aPackName = aName().refine(
  (name) => name !== "." && name !== "..",
  "Стикер-пак не может называться одной или двумя точками.",
);

/** Staff edit one set of packs together. */
export function ownerFor(user: User): Owner {
  // With staff both ids are null, so a pack doesn't record which of them made it.
  return { userId: user.staff ? null : user.id, guildId: null };
}

export function ofGuild(guildId: Id): Owner {
  return { userId: null, guildId };
}

export function packsOf(service: Service, owner: Owner): PackRow[] {
  return packs(service).filter((pack) => belongsTo(pack, owner));
}

export function belongsTo(pack: PackRow, { userId, guildId }: Owner): boolean {
  // Both ids must match: packs of guilds and of staff alike have null for userId.
  return pack.userId === userId && pack.guildId === guildId;
}

/** A name is unique among the packs of one owner, which are found by it. */
export function packNamed(service: Service, owner: Owner, name: string): PackRow {
  const pack = packsOf(service, owner).find((one) => one.name === name.trim());
  if (!pack) throw refuse.unknown("Стикер-пак не найден.");
  return pack;
}

export function addPack(service: Service, owner: Owner, name: string): PackRow {
  refuseTaken(service, owner, name);
  // Six random bytes give a slug of 8 characters; a guild's pack gets none and can't be reached by
  // link.
  const shareSlug = owner.guildId ? null : randomBytes(6).toString("base64url");
  return packs(service).insert({ ...owner, name, shareSlug });
}

export function refuseTaken(service: Service, owner: Owner, name: string): void {
  if (packsOf(service, owner).some((pack) => pack.name === name)) {
    throw refuse.conflict("Стикер-пак с таким названием уже есть.");
  }
}

export function addSticker(
  service: Service,
  pack: PackRow,
  given: Pick<StickerRow, "path"> & Partial<StickerRow>,
): StickerRow {
  // What is given comes last and replaces the nulls.
  return stickers(service).insert({ packId: pack.id, name: null, emoji: null, ...given });
}

export const stickerTexts = { name: aText(100), emoji: aText(32).nullish() };
/**
 * An upload may come without a name or emoji, though an edit must give the name.
 */
const texts = z.object(stickerTexts).partial();

/** A multipart request with "name", "emoji", "packName" and the picture. */
export async function uploadSticker(
  call: Call,
  enter: () => { owner: Owner; limit: number },
): Promise<void> {
  const { file, fields, place } = await readPicture(call, STICKER_LIMIT, enter);
  const { owner, limit } = place;
  const { name, emoji } = texts.parse(fields);
  const path = await storePicture(call.service, file);
  // Nothing waits from here on, so that the limit and the pack hold for uploads that overlap.
  const pack = packNamed(call.service, owner, fields.packName ?? "");
  // Counted over all packs of the owner, not just the named one.
  if (stickersOf(call.service, owner).length >= limit) {
    throw refuse.conflict("Достигнут лимит стикеров сервера.");
  }
  addSticker(call.service, pack, { path, name: name || null, emoji: emoji || null });
}

/** Nobody can send it any more, but no message loses it. */
export function removeSticker(service: Service, sticker: StickerRow): void {
  const { id, path } = sticker;
  const isSent =
    dms(service).where("stickerId", id).length > 0 ||
    messages(service).where("stickerId", id).length > 0;
  if (isSent) {
    // Without a pack the sticker drops out of the lists and of requireUsable, while messages still
    // find it by id.
    sticker.packId = null;
    return;
  }
  stickers(service).delete(id);
  dropUpload(service, path);
}

export function removePack(service: Service, { id }: PackRow): void {
  // Stickers know their pack by id alone, so stickersIn still finds them after its row is gone.
  packs(service).delete(id);
  installed(service).deleteWhere((row) => row.packId === id);
  for (const sticker of stickersIn(service, id)) removeSticker(service, sticker);
}

export function stickersIn(service: Service, packId: Id): StickerRow[] {
  return stickers(service).filter((sticker) => sticker.packId === packId);
}

export function stickersOf(service: Service, owner: Owner): StickerRow[] {
  return packsOf(service, owner).flatMap((pack) => stickersIn(service, pack.id));
}

/** Packs whose stickers the user may send everywhere. */
export function packsFor(service: Service, user: User): PackRow[] {
  // The condition on guildId can't be left out: a guild's pack has no userId either and would pass
  // for one made by staff.
  return packs(service).filter(
    (pack) =>
      pack.guildId === null &&
      (pack.userId === null || pack.userId === user.id || hasInstalled(service, user, pack)),
  );
}

export function hasInstalled(service: Service, user: User, pack: PackRow): boolean {
  return installed(service)
    .all()
    .some((row) => row.packId === pack.id && row.userId === user.id);
}

/** In a guild its own stickers may be sent too. */
export function requireUsable(
  service: Service,
  user: User,
  stickerId: Id,
  guildId: Id | null,
): void {
  // An unknown sticker gives undefined and a deleted one null; no pack has such an id, so both are
  // refused.
  const packId = stickers(service).get(stickerId)?.packId;
  const own = guildId ? packsOf(service, ofGuild(guildId)) : [];
  const isUsable = [...own, ...packsFor(service, user)].some((pack) => pack.id === packId);
  if (!isUsable) throw refuse.right();
}

export function stickerRecord(service: Service, sticker: StickerRow): Sticker {
  const { id, name, emoji, path, packId } = sticker;
  // A deleted sticker is looked up under 0, and its record then names no pack.
  const pack = packs(service).get(packId ?? 0);
  return { id, name, emoji, url: path, packName: pack?.name, packSlug: pack?.shareSlug };
}
