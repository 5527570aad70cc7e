import type { GuildMessage, Id } from "../../core/records";

/**
 * The messages of a guild's channel, or the comments of a post: old to new, and none twice, by
 * whatever road they came. A list in which nothing changes stays the very same object, so that
 * nothing is drawn again.
 */
type Messages = readonly GuildMessage[];

export function sortMessages(items: Messages | null | undefined): GuildMessage[] {
  return [...(items ?? [])].sort(
    (left, right) => timeOf(left) - timeOf(right) || (left.id ?? 0) - (right.id ?? 0),
  );
}

/** Adds a live message. The one already there stays: events have kept it up to date. */
export function insertMessage(list: Messages, message: GuildMessage | null | undefined): Messages {
  if (!message || notIn(list, [message]).length === 0) {
    return list;
  }
  const last = list.at(-1);
  const isNewest = !last || timeOf(message) >= timeOf(last);
  return isNewest ? [...list, message] : sortMessages([...list, message]);
}

/**
 * Adds a page to messages that have come meanwhile. What the list holds stands over the page, which
 * may have been made before the last edit.
 */
export function mergeMessages(list: Messages, page: Messages): Messages {
  const missing = notIn(list, page);
  return missing.length > 0 ? sortMessages([...missing, ...list]) : list;
}

/** Puts an older page in front, in the order in which the service gave it. */
export function prependMessages(list: Messages, olderItems: Messages | null | undefined): Messages {
  const missing = notIn(list, olderItems ?? []);
  return missing.length > 0 ? [...missing, ...list] : list;
}

function notIn(list: Messages, items: Messages): GuildMessage[] {
  const known = new Set<Id>(list.map(({ id }) => id));
  return items.filter(({ id }) => {
    const isNew = id == null || !known.has(id);
    known.add(id);
    return isNew;
  });
}

/** Messages that stand under one header. */
export interface MessageGroup {
  id: string;
  /** A notice of the service, which stands alone. */
  system: boolean;
  authorId: Id | null;
  items: GuildMessage[];
}

/** Cuts the list where the author changes, however long the pauses between the messages. */
export function groupMessagesByAuthor(
  items: Messages,
  getAuthorId: (message: GuildMessage) => Id | null | undefined,
): MessageGroup[] {
  const groups: MessageGroup[] = [];
  for (const message of items) {
    const system = Boolean(message.system);
    const authorId = system ? null : (getAuthorId(message) ?? null);
    const current = groups.at(-1);
    if (current && !system && !current.system && current.authorId === authorId) {
      current.items.push(message);
    } else {
      const id = `${system ? "sys" : "grp"}-${message.id ?? groups.length}`;
      groups.push({ id, system, authorId, items: [message] });
    }
  }
  return groups;
}

function timeOf({ createdAt }: GuildMessage): number {
  return (createdAt && Date.parse(createdAt)) || 0;
}
