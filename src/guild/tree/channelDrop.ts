import type { Id } from "../../core/records";
import type { ChannelGroup } from "./channelGroups";

/** A category, or a channel in a group. */
export interface DropPlace {
  categoryId: Id | null;
  channelId?: Id;
}

/** What letting go of a channel would do. */
export type ChannelDrop = { moveTo: Id } | { order: Id[] };

/**
 * Over another group's channels a dropped channel joins the group, but takes no certain place in it;
 * over its own group's it takes the place of the one below. Nothing is dropped out of all categories.
 */
export function planDrop(
  groups: readonly ChannelGroup[],
  draggedId: Id,
  { categoryId, channelId }: DropPlace,
): ChannelDrop | null {
  const home = groups.find(({ channels }) => channels.some(({ id }) => id === draggedId));
  if (!home || draggedId === channelId) return null;
  if ((home.category?.id ?? null) !== categoryId) {
    return categoryId === null ? null : { moveTo: categoryId };
  }
  if (channelId === undefined) return null;
  const ids = home.channels.map(({ id }) => id);
  return { order: reorderIds(ids, draggedId, channelId) };
}

/** Puts an id in the place of another; those between move up by one. */
export function reorderIds(ids: readonly Id[], draggedId: Id, targetId: Id): Id[] {
  const place = ids.indexOf(targetId);
  if (place < 0 || !ids.includes(draggedId)) return [...ids];
  return ids.filter((id) => id !== draggedId).toSpliced(place, 0, draggedId);
}
