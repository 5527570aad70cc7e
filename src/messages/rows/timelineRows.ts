import { authorOf } from "../../core/recordFields";
import type { Id, Message } from "../../core/records";
import type { TimelineLine } from "../chatKind";
import { timeOf } from "../feed/messageOrder";

type TimelineItem = Message | TimelineLine;

type ItemRow =
  | {
      id: Id;
      type: "message";
      message: Message;
      /** The first of its author's group, which shows who writes. */
      isFirst: boolean;
    }
  | { id: Id | string; type: "system"; message: TimelineItem; isFirst: boolean };

export type TimelineRow = ItemRow | { id: "loading"; type: "loading" };

const LOADING_ROW: TimelineRow = { id: "loading", type: "loading" };

interface Timeline {
  messages: readonly Message[];
  lines?: readonly TimelineLine[];
  /** There are older messages: lines as old as they wait for them. */
  hasMore?: boolean;
  isLoadingMore?: boolean;
  groupBreakMs?: number;
}

/**
 * What the list of a place draws, a row for each message: somebody who talks for pages is as cheap as
 * a lively conversation, and a message keeps its row when older ones join its group.
 */
export function timelineRows(timeline: Timeline): TimelineRow[] {
  const groups = groupMessagesByAuthor(itemsOf(timeline), timeline.groupBreakMs);
  const rows = groups.flatMap(({ system, items }) =>
    items.map((item, place) => rowOf(item, system ? "system" : "message", place === 0)),
  );
  return timeline.isLoadingMore ? [LOADING_ROW, ...rows] : rows;
}

/** Messages and lines by time; of one time the message comes first. */
function itemsOf({ messages, lines = [], hasMore }: Timeline): readonly TimelineItem[] {
  if (lines.length === 0) return messages;
  const start = hasMore ? timeOf(messages[0]?.createdAt) : 0;
  const reached = lines.filter(({ createdAt }) => timeOf(createdAt) >= start);
  return [...messages, ...reached].sort(
    (left, right) => timeOf(left.createdAt) - timeOf(right.createdAt),
  );
}

const known = new WeakMap<TimelineItem, ItemRow>();

/** The same row for the same content, so that nothing is drawn again when others come. */
function rowOf(message: TimelineItem, type: ItemRow["type"], isFirst: boolean): ItemRow {
  let row = known.get(message);
  if (row?.isFirst !== isFirst) {
    row = { id: message.id, type, message, isFirst } as ItemRow;
    known.set(message, row);
  }
  return row;
}

/** Messages that stand under one header. */
interface MessageGroup {
  id: string;
  /** A notice of the service or a line, which stands alone. */
  system: boolean;
  authorId: Id | null;
  items: TimelineItem[];
}

/** Cuts the list where the author changes, and where he has paused for longer than `breakMs`. */
export function groupMessagesByAuthor(
  items: readonly TimelineItem[],
  breakMs = Infinity,
): MessageGroup[] {
  const groups: MessageGroup[] = [];
  let lastAt = 0;
  for (const item of items) {
    const system = Boolean(item.system);
    const authorId = item.system ? null : (authorOf(item as Message)?.id ?? null);
    const at = breakMs < Infinity ? timeOf(item.createdAt) : 0;
    // Without a time nobody knows of a pause.
    const hasPaused = at > 0 && lastAt > 0 && Math.abs(at - lastAt) > breakMs;
    const current = groups.at(-1);
    if (current && !system && !current.system && current.authorId === authorId && !hasPaused) {
      current.items.push(item);
      lastAt = at || lastAt;
    } else {
      const id = `${system ? "sys" : "grp"}-${item.id ?? groups.length}`;
      groups.push({ id, system, authorId, items: [item] });
      lastAt = at;
    }
  }
  return groups;
}
