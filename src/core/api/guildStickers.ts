/*
 * Reads, adds and removes a guild's stickers, and reads and creates the packs for them. Each call
 * is one request with nothing kept, and the changing ones resolve to nothing.
 */
import type { Id, Sticker } from "../records";
import { apiClient } from "./apiClient";

export interface GuildStickerPack {
  id: Id;
  name: string;
}

export async function getGuildStickers(guildId: Id): Promise<Sticker[]> {
  return (await apiClient.get<Sticker[]>(`/guilds/${guildId}/stickers`)).data;
}

export async function getGuildStickerPacks(guildId: Id): Promise<GuildStickerPack[]> {
  return (await apiClient.get<GuildStickerPack[]>(`/guilds/${guildId}/stickers/packs`)).data;
}

export async function createGuildStickerPack(
  guildId: Id,
  pack: string | { name: string },
): Promise<void> {
  // A bare string is the name, so "Cats" and { name: "Cats" } send the same body.
  const payload = typeof pack === "string" ? { name: pack } : pack;
  await apiClient.post(`/guilds/${guildId}/stickers/packs`, payload);
}

/** The form holds name, emoji, packName and file, in this order. */
export async function uploadGuildSticker(
  guildId: Id,
  formData: FormData,
  signal?: AbortSignal,
): Promise<void> {
  // The form goes out just as the caller filled it, so the order of its fields is his to keep.
  // Aborting the signal rejects the promise.
  await apiClient.postForm(`/guilds/${guildId}/stickers`, formData, { signal });
}

export async function deleteGuildSticker(guildId: Id, stickerId: Id): Promise<void> {
  await apiClient.delete(`/guilds/${guildId}/stickers/${stickerId}`);
}
