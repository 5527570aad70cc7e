import type { GuildMessage, Id } from "../../core/records";
import { groupMessagesByAuthor } from "../feed/messageList";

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
