import { toId } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";

/** Changes of a guild's lists, as answers and events make them. */

interface Listed {
  id: Id;
}

export interface ListPosition {
  id: Id;
  position: number;
}

export function isVisibleChannel(channel: Channel): boolean {
  return (
    toId(channel.id) !== null &&
    channel.canView !== false &&
    channel.hidden !== true &&
    channel.accessDenied !== true
  );
}

/** One record for each id: the last one, in the place of the first. */
export function dedupeById<T extends Listed>(items: readonly (T | null)[] | null | undefined): T[] {
  const byId = new Map<Id, T>();
  for (const item of items ?? []) {
    const id = toId(item?.id);
    if (item && id !== null) byId.set(id, item);
  }
  return [...byId.values()];
}

/** Lays a record over the one that the list holds, or adds it. */
export function withRecord<T extends Listed>(list: readonly T[], record: T): readonly T[] {
  return list.some(({ id }) => id === record.id)
    ? list.map((held) => (held.id === record.id ? { ...held, ...record } : held))
    : [...list, record];
}

export function withoutRecord<T extends Listed>(list: readonly T[], id: Id): readonly T[] {
  return list.filter((held) => held.id !== id);
}

/** Only positions change: whoever draws a list decides its order. */
export function withPositions<T extends ListPosition>(
  list: readonly T[],
  items: readonly ListPosition[] | null | undefined,
): readonly T[] {
  const positions = new Map(items?.map(({ id, position }) => [toId(id), position]));
  return list.map((held) => {
    const position = positions.get(held.id) ?? held.position;
    return position === held.position ? held : { ...held, position };
  });
}

/** Lower positions stand above; equal ones are ordered by age. */
export function byPosition(left: ListPosition, right: ListPosition): number {
  return (left.position ?? 0) - (right.position ?? 0) || left.id - right.id;
}
