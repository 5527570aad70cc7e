/*
 * Wraps the service's requests about stickers and their packs. Lists come back as arrays even when
 * the service answers with null, while changes give no result, so a caller must read again to see
 * their effect. Names and slugs enter a path through pathSegment; as these functions are async, an
 * error it throws reaches the caller as a rejected promise, before anything is sent.
 */
import type { Id, Sticker, StickerPack } from "../records";
import { apiClient } from "./apiClient";
import { pathSegment } from "./pathSegment";

// A pack is addressed by its share slug by those who add it, and by its name by its owner.

/** Every sticker that the user may send anywhere. */
export async function getGlobalStickers(): Promise<Sticker[]> {
  return (await apiClient.get<Sticker[] | null>("/stickers")).data || [];
}

/** Own packs and added ones. */
export async function getMyStickerPacks(): Promise<StickerPack[]> {
  return (await apiClient.get<StickerPack[] | null>("/stickers/packs/me")).data || [];
}

export async function getStickerPackPreview(shareSlug: string): Promise<StickerPack> {
  return (await apiClient.get<StickerPack>(`/stickers/packs/preview/${pathSegment(shareSlug)}`))
    .data;
}

export async function installStickerPack(shareSlug: string): Promise<void> {
  await apiClient.post(`/stickers/packs/${pathSegment(shareSlug)}/install`);
}

export async function uninstallStickerPack(shareSlug: string): Promise<void> {
  await apiClient.delete(`/stickers/packs/${pathSegment(shareSlug)}/install`);
}

export async function createStickerPack(name: string): Promise<void> {
  await apiClient.post("/stickers/packs", { name });
}

export async function renameStickerPack(name: string, newName: string): Promise<void> {
  await apiClient.patch(`/stickers/packs/${pathSegment(name)}`, { newName });
}

export async function deleteStickerPack(name: string): Promise<void> {
  await apiClient.delete(`/stickers/packs/${pathSegment(name)}`);
}

export interface NewSticker {
  name?: string;
  emoji?: string;
  packName: string;
  file: Blob;
}

export async function uploadSticker(
  { name, emoji, packName, file }: NewSticker,
  signal?: AbortSignal,
): Promise<void> {
  // An empty name or emoji becomes undefined, which the form leaves out, so the service gets no
  // such field at all.
  const parts = { name: name || undefined, emoji: emoji || undefined, packName, file };
  await apiClient.postForm("/stickers", parts, { signal });
}

export async function updateSticker(
  id: Id,
  payload: { name?: string; emoji?: string },
): Promise<void> {
  // Unlike an upload, this sends an empty string as it stands.
  await apiClient.patch(`/stickers/${id}`, payload);
}

export async function removeSticker(id: Id): Promise<void> {
  await apiClient.delete(`/stickers/${id}`);
}

/** The packs made by staff, which all staff edit. */
export async function getStaffStickerPacks(): Promise<Pick<StickerPack, "id" | "name">[]> {
  // The reply is typed as whole packs, but callers are promised no more than id and name.
  return (await apiClient.get<StickerPack[] | null>("/stickers/packs")).data || [];
}
