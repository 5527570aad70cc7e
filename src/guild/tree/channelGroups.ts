import type { Channel, ChannelCategory } from "../../core/records";
import { byPosition, isVisibleChannel } from "../page/guildLists";

/** Channels that stand together; those without a category come last. */
export interface ChannelGroup {
  category: ChannelCategory | null;
  channels: readonly Channel[];
}

/** The guild's channels as the tree shows them, empty categories included. */
export function channelGroups(
  categories: readonly ChannelCategory[],
  channels: readonly Channel[],
): ChannelGroup[] {
  const shown = channels.filter(isVisibleChannel).sort(byPosition);
  const byId = new Map(categories.map((category) => [category.id, category]));
  // An event may bring a channel ahead of its category.
  for (const { category } of shown) {
    if (category?.id && !byId.has(category.id)) byId.set(category.id, category);
  }
  const groups = [...byId.values()].sort(byPosition).map((category) => ({
    category,
    channels: shown.filter((channel) => channel.category?.id === category.id),
  }));
  const loose = shown.filter((channel) => !channel.category?.id);
  return loose.length > 0 ? [...groups, { category: null, channels: loose }] : groups;
}
