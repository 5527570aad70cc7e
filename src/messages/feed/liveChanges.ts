import { toId } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import { insertMessage, timeOf, withOneId } from "./messageOrder";

/** What the service tells in a room, by the end of the event's name. */
export const CHANGE_EVENTS = [
  "message",
  "message.edit",
  "message.delete",
  // Deleted for the user alone.
  "message.hide",
  "message.pin",
  "message.react",
] as const;

type ChangeEvent = (typeof CHANGE_EVENTS)[number];

export interface LiveChange {
  event: ChangeEvent;
  message: Message;
}

/** Null for a payload that names no message. */
export function toLiveChange(event: ChangeEvent, payload: unknown): LiveChange | null {
  const message = withOneId((payload ?? {}) as Message);
  return message && { event, message };
}

function isRemoval({ event }: LiveChange): boolean {
  return event === "message.delete" || event === "message.hide";
}

type Messages = readonly Message[];

/** The messages of a place after a change. */
export function messagesAfter(messages: Messages, change: LiveChange): Messages {
  const { event, message } = change;
  if (event === "message") {
    return message.deletedAt ? messages : insertMessage(messages, message);
  }
  const list = quotesAfter(messages, change);
  if (!list.some(({ id }) => id === message.id)) {
    return list;
  }
  return isRemoval(change)
    ? list.filter(({ id }) => id !== message.id)
    : list.map((held) => (held.id === message.id ? laidOver(held, change) : held));
}

function quotesAfter(messages: Messages, change: LiveChange): Messages {
  const list = messages.map((held) => {
    const replyTo = quoteAfter(held.replyTo, change);
    return replyTo === held.replyTo ? held : { ...held, replyTo };
  });
  return list.some((held, place) => held !== messages[place]) ? list : messages;
}

/** The message that another one answers: it is quoted as it is now, and not at all once it is deleted for all. */
export function quoteAfter<Quote extends Message | null | undefined>(
  quote: Quote,
  { event, message }: LiveChange,
): Quote | Message | null {
  if (!quote || toId(quote.id) !== message.id) return quote;
  if (event === "message.delete") return null;
  return event === "message.edit" ? { ...quote, ...message } : quote;
}

export function pinsAfter(pins: Messages, change: LiveChange): Messages {
  const { event, message } = change;
  if (isRemoval(change) || (event === "message.pin" && !message.pinnedAt)) {
    return withoutPin(pins, message.id);
  }
  const isPin = event === "message.pin" || event === "message.edit";
  return isPin && message.pinnedAt ? withPin(pins, message) : pins;
}

/** A field that is missing in an event says that there is nothing: no pin, no reactions. */
function laidOver(held: Message, { event, message }: LiveChange): Message {
  return {
    ...held,
    ...message,
    ...(event === "message.pin" && { pinnedAt: message.pinnedAt ?? null }),
    ...(event === "message.react" && { reactions: message.reactions ?? [] }),
  };
}

/** The latest pin first; of pins of one time the newest message. */
export function sortPinnedItems(pins: Messages): Message[] {
  return [...pins].sort(
    (left, right) =>
      timeOf(right.pinnedAt) - timeOf(left.pinnedAt) ||
      timeOf(right.createdAt) - timeOf(left.createdAt) ||
      right.id - left.id,
  );
}

/** Lays the message over the pin that the list holds, or adds it. */
function withPin(pins: Messages, message: Message): Messages {
  const held = pins.find(({ id }) => id === message.id);
  return sortPinnedItems([{ ...held, ...message }, ...withoutPin(pins, message.id)]);
}

function withoutPin(pins: Messages, messageId: Id): Messages {
  return pins.some(({ id }) => id === messageId) ? pins.filter(({ id }) => id !== messageId) : pins;
}
