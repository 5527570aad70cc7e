import { toId } from "../../core/recordFields";
import type { Id, Message, Time } from "../../core/records";

/**
 * The messages of a place, or the comments of a post: old to new, and none twice, by whatever road
 * they came. A list in which nothing changes stays the very same object, so that nothing is drawn
 * again.
 */
type Messages = readonly Message[];

export function sortMessages(items: Messages | null | undefined): Message[] {
  return [...(items ?? [])].sort(
    (left, right) =>
      timeOf(left.createdAt) - timeOf(right.createdAt) || (left.id ?? 0) - (right.id ?? 0),
  );
}

/** Adds a live message. The one already there stays: events have kept it up to date. */
export function insertMessage(list: Messages, message: Message | null | undefined): Messages {
  if (!message || notIn(list, [message]).length === 0) {
    return list;
  }
  const last = list.at(-1);
  const isNewest = !last || timeOf(message.createdAt) >= timeOf(last.createdAt);
  return isNewest ? [...list, message] : sortMessages([...list, message]);
}

/** Puts an older page in front, in the order in which the service gave it. */
export function prependMessages(list: Messages, olderItems: Messages | null | undefined): Messages {
  const missing = notIn(list, olderItems ?? []);
  return missing.length > 0 ? [...missing, ...list] : list;
}

/** What a reply holds, without what was deleted. */
export function presentMessages(items: Messages): Message[] {
  return items.flatMap((item) => (item.deletedAt ? [] : (withOneId(item) ?? [])));
}

/** With its id, and that of the message that it answers, under one name; null for a record that names no message. */
export function withOneId(message: Message): Message | null {
  const id = messageIdOf(message);
  if (id === null) return null;
  const replyTo = message.replyTo && withOneId(message.replyTo);
  const isSo = message.id === id && (!replyTo || message.replyTo === replyTo);
  return isSo ? message : { ...message, id, ...(replyTo && { replyTo }) };
}

export function messageIdOf(message: Message): Id | null {
  return toId(message.id ?? message.messageId);
}

function notIn(list: Messages, items: Messages): Message[] {
  const known = new Set<Id>(list.map(({ id }) => id));
  return items.filter(({ id }) => {
    const isNew = id == null || !known.has(id);
    known.add(id);
    return isNew;
  });
}

/** A missing time comes before all others. */
export function timeOf(time: Time | null | undefined): number {
  return (time && Date.parse(time)) || 0;
}
