import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import { insertMessage, messageIdOf, timeOf } from "./messageOrder";

/** What the service tells in a channel's room, by the end of the event's name. */
export const CHANGE_EVENTS = [
  "message",
  "message.edit",
  "message.delete",
  "message.pin",
  "message.react",
] as const;

export interface LiveChange {
  event: (typeof CHANGE_EVENTS)[number];
  message: GuildMessage;
}

/** Null for a payload that names no message. */
export function toLiveChange(event: LiveChange["event"], payload: unknown): LiveChange | null {
  const record = (payload ?? {}) as GuildMessage;
  const id = messageIdOf(record);
  return id === null ? null : { event, message: { ...record, id } };
}

type Messages = readonly GuildMessage[];

/** The messages of a text channel after a change. */
export function messagesAfter(messages: Messages, change: LiveChange): Messages {
  const { event, message } = change;
  if (event === "message") {
    return message.deletedAt ? messages : insertMessage(messages, message);
  }
  if (!messages.some(({ id }) => id === message.id)) {
    return messages;
  }
  return event === "message.delete"
    ? messages.filter(({ id }) => id !== message.id)
    : messages.map((held) => (held.id === message.id ? laidOver(held, change) : held));
}

/** The posts of a post channel after a change: of the comments they hold the number. */
export function postsAfter(posts: Messages, change: LiveChange): Messages {
  const { event, message } = change;
  const postId = toId(message.replyTo?.id);
  if (postId === null) {
    return messagesAfter(posts, change);
  }
  const added = event === "message" ? 1 : event === "message.delete" && message.deletedAt ? -1 : 0;
  return added === 0
    ? posts
    : posts.map((post) =>
        post.id === postId
          ? { ...post, commentCount: Math.max(0, commentCountOf(post) + added) }
          : post,
      );
}

export function pinsAfter(pins: Messages, { event, message }: LiveChange): Messages {
  if (event === "message.delete" || (event === "message.pin" && !message.pinnedAt)) {
    return withoutPin(pins, message.id);
  }
  const isPin = event === "message.pin" || event === "message.edit";
  return isPin && message.pinnedAt ? withPin(pins, message) : pins;
}

/** A field that is missing in an event says that there is nothing: no pin, no reactions. */
function laidOver(held: GuildMessage, { event, message }: LiveChange): GuildMessage {
  return {
    ...held,
    ...message,
    ...(event === "message.pin" && { pinnedAt: message.pinnedAt ?? null }),
    ...(event === "message.react" && { reactions: message.reactions ?? [] }),
  };
}

function commentCountOf({ commentCount, commentsCount }: GuildMessage): number {
  return commentCount ?? commentsCount ?? 0;
}

/** The latest pin first; of pins of one time the newest message. */
export function sortPinnedItems(pins: Messages): GuildMessage[] {
  return [...pins].sort(
    (left, right) =>
      timeOf(right.pinnedAt) - timeOf(left.pinnedAt) ||
      timeOf(right.createdAt) - timeOf(left.createdAt) ||
      right.id - left.id,
  );
}

/** Lays the message over the pin that the list holds, or adds it. */
function withPin(pins: Messages, message: GuildMessage): Messages {
  const held = pins.find(({ id }) => id === message.id);
  return sortPinnedItems([{ ...held, ...message }, ...withoutPin(pins, message.id)]);
}

function withoutPin(pins: Messages, messageId: Id): Messages {
  return pins.some(({ id }) => id === messageId) ? pins.filter(({ id }) => id !== messageId) : pins;
}
