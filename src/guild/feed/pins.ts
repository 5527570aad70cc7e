import type { GuildMessage, Id, Time } from "../../core/records";

type Pins = readonly GuildMessage[];

/** The latest pin first; of pins of one time the newest message. */
export function sortPinnedItems(pins: Pins): GuildMessage[] {
  return [...pins].sort(
    (left, right) =>
      timeOf(right.pinnedAt) - timeOf(left.pinnedAt) ||
      timeOf(right.createdAt) - timeOf(left.createdAt) ||
      right.id - left.id,
  );
}

/** Lays the message over the pin that the list holds, or adds it. */
export function withPin(pins: Pins, message: GuildMessage): Pins {
  const held = pins.find(({ id }) => id === message.id);
  return sortPinnedItems([{ ...held, ...message }, ...withoutPin(pins, message.id)]);
}

export function withoutPin(pins: Pins, messageId: Id): Pins {
  return pins.some(({ id }) => id === messageId) ? pins.filter(({ id }) => id !== messageId) : pins;
}

function timeOf(time: Time | null | undefined): number {
  return (time && Date.parse(time)) || 0;
}
