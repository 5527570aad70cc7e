import type { GuildMessage, Id } from "../../core/records";

export interface MessageRow {
  id: Id;
  type: "message" | "system";
  message: GuildMessage;
  /** The first of its author's group, which shows who writes. */
  isFirst: boolean;
}

export type TimelineRow = MessageRow | { id: "loading"; type: "loading" };

const LOADING_ROW: TimelineRow = { id: "loading", type: "loading" };

/**
 * What the list of a channel draws, a row for each message: somebody who talks for pages is as cheap as
 * a lively conversation, and a message keeps its row when older ones join its group.
 */
export function timelineRows(
  messages: readonly GuildMessage[],
  isLoadingMore: boolean,
): TimelineRow[] {
  const groups = groupMessagesByAuthor(messages, ({ author }) => author?.id);
  const rows = groups.flatMap(({ system, items }) =>
    items.map((message, place) => rowOf(message, system ? "system" : "message", place === 0)),
  );
  return isLoadingMore ? [LOADING_ROW, ...rows] : rows;
}

const known = new WeakMap<GuildMessage, MessageRow>();

/** The same row for the same content, so that nothing is drawn again when others come. */
function rowOf(message: GuildMessage, type: MessageRow["type"], isFirst: boolean): MessageRow {
  let row = known.get(message);
  if (row?.isFirst !== isFirst) {
    row = { id: message.id, type, message, isFirst };
    known.set(message, row);
  }
  return row;
}

/** Messages that stand under one header. */
interface MessageGroup {
  id: string;
  /** A notice of the service, which stands alone. */
  system: boolean;
  authorId: Id | null;
  items: GuildMessage[];
}

/** Cuts the list where the author changes, however long the pauses between the messages. */
export function groupMessagesByAuthor(
  items: readonly GuildMessage[],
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
