/*
 * Reads and changes a guild's channel categories and their permission overrides through
 * `apiClient`. Nothing is kept between calls, so every read asks the service, and a failure
 * reaches the caller as a rejection.
 */
import type { ChannelCategory, Id, PermissionOverride } from "../records";
import { apiClient } from "./apiClient";

export async function listChannelCategories(guildId: Id): Promise<ChannelCategory[]> {
  return (await apiClient.get<ChannelCategory[]>(`/channel-categories/${guildId}`)).data;
}

export async function createChannelCategory(guildId: Id, name: string): Promise<ChannelCategory> {
  return (await apiClient.post<ChannelCategory>(`/channel-categories/${guildId}`, { name })).data;
}

/**
 * Resolves to nothing: a caller that shows the category has to apply the new name itself or list
 * the categories again.
 */
export async function updateChannelCategory(categoryId: Id, name: string): Promise<void> {
  await apiClient.patch(`/channel-categories/${categoryId}`, { name });
}

export async function deleteChannelCategory(categoryId: Id): Promise<void> {
  await apiClient.delete(`/channel-categories/${categoryId}`);
}

export async function getCategoryPermissions(categoryId: Id): Promise<PermissionOverride[]> {
  return (
    await apiClient.get<PermissionOverride[]>(`/channel-categories/${categoryId}/permissions`)
  ).data;
}

export async function setCategoryPermissions(
  categoryId: Id,
  overrides: PermissionOverride[],
): Promise<void> {
  await apiClient.patch(`/channel-categories/${categoryId}/permissions`, { overrides });
}

/**
 * The id in this path is the guild's, whereas renaming and deleting put a category's id in the
 * same place.
 */
export async function reorderChannelCategories(
  guildId: Id,
  categories: { id: Id; position: number }[],
): Promise<void> {
  await apiClient.patch(`/channel-categories/${guildId}/reorder`, { categories });
}
