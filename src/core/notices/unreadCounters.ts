import { toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { Id } from "../records";

/** Unread messages by dialog or channel. A missing id reads as 0. */
export type UnreadCounters = ReadonlyMap<Id, number>;

/** The service's unread counts as a map, without those that are 0. */
export function unreadCounters(rows: [id: unknown, count: number][]): UnreadCounters {
  const counters = new Map<Id, number>();
  for (const [value, count] of rows) {
    const id = toId(value);
    if (id !== null && count > 0) counters.set(id, count);
  }
  return counters;
}

export function counterOf(counters: UnreadCounters, id: IdLike): number {
  return counters.get(toId(id) ?? 0) ?? 0;
}

export function sumOf(counters: UnreadCounters): number {
  return [...counters.values()].reduce((sum, count) => sum + count, 0);
}

export function withOneMore(counters: UnreadCounters, id: Id): UnreadCounters {
  return new Map(counters).set(id, (counters.get(id) ?? 0) + 1);
}

export function withoutCounter(counters: UnreadCounters, id: Id): UnreadCounters {
  if (!counters.has(id)) return counters;
  const others = new Map(counters);
  others.delete(id);
  return others;
}
