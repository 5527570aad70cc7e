import type { Channel, ChannelCategory, Id } from "../../core/records";
import { counted } from "../../core/plural";

/** Something that can decide for itself what roles may do in it. */
export interface AccessItem {
  readonly key: string;
  readonly type: "category" | "channel";
  readonly id: Id;
  readonly name: string;
  /** What it is, or how many channels it holds. */
  readonly note: string;
}

/** Each category and the channels in it, then the channels without one. */
export function accessItemsOf(
  categories: readonly ChannelCategory[],
  channels: readonly Channel[],
): AccessItem[] {
  const channelsIn = (categoryId: Id | undefined): Channel[] =>
    channels.filter(({ category }) => category?.id === categoryId);
  return [
    ...categories.flatMap(({ id, name }) => {
      const inside = channelsIn(id);
      const note = counted(inside.length, "канал", "канала", "каналов");
      return [
        { key: `category ${id}`, type: "category" as const, id, name, note },
        ...inside.map(channelItem),
      ];
    }),
    ...channelsIn(undefined).map(channelItem),
  ];
}

function channelItem({ id, name, type }: Channel): AccessItem {
  const note = type === "voice" ? "Голосовой канал" : "Текстовый канал";
  return { key: `channel ${id}`, type: "channel", id, name: `# ${name}`, note };
}
