import type { Id } from "../../core/records";
import type { VoiceMove } from "../page/memberChanges";
import type { ChannelGroup } from "./channelGroups";

/** A channel, or somebody who sits in one. */
export type Dragged = { readonly channelId: Id } | Omit<VoiceMove, "toChannelId">;

/** A category, or a channel in a group. */
export interface DropPlace {
  categoryId: Id | null;
  channelId?: Id;
}

/** What letting go would do. */
export type TreeDrop =
  | { readonly moveTo: Id }
  | { readonly order: readonly Id[] }
  | { readonly voiceMove: VoiceMove };

export function planDrop(
  groups: readonly ChannelGroup[],
  dragged: Dragged,
  place: DropPlace,
): TreeDrop | null {
  return "userId" in dragged
    ? planVoiceMove(groups, dragged, place)
    : planChannelDrop(groups, dragged.channelId, place);
}

/**
 * Over another group's channels a dropped channel joins the group, but takes no certain place in it;
 * over its own group's it takes the place of the one below. Nothing is dropped out of all categories.
 */
function planChannelDrop(
  groups: readonly ChannelGroup[],
  draggedId: Id,
  { categoryId, channelId }: DropPlace,
): TreeDrop | null {
  const home = groups.find(({ channels }) => channels.some(({ id }) => id === draggedId));
  if (!home || draggedId === channelId) return null;
  if ((home.category?.id ?? null) !== categoryId) {
    return categoryId === null ? null : { moveTo: categoryId };
  }
  if (channelId === undefined) return null;
  const ids = home.channels.map(({ id }) => id);
  return { order: reorderIds(ids, draggedId, channelId) };
}

/** People go into other voice channels, and nowhere else. */
function planVoiceMove(
  groups: readonly ChannelGroup[],
  { userId, fromChannelId }: Omit<VoiceMove, "toChannelId">,
  { channelId }: DropPlace,
): TreeDrop | null {
  const target = groups
    .flatMap(({ channels }) => channels)
    .find(({ id, type }) => id === channelId && type === "voice");
  if (!target || target.id === fromChannelId) return null;
  return { voiceMove: { userId, fromChannelId, toChannelId: target.id } };
}

/** Puts an id in the place of another; those between move up by one. */
export function reorderIds(ids: readonly Id[], draggedId: Id, targetId: Id): Id[] {
  const place = ids.indexOf(targetId);
  if (place < 0 || !ids.includes(draggedId)) return [...ids];
  return ids.filter((id) => id !== draggedId).toSpliced(place, 0, draggedId);
}
