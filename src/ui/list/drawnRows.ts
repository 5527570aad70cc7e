import type { RowId } from "./rowOffsets";

/** The rows of a list that are drawn: none while `last` stands before `first`. */
export interface DrawnRows {
  /** Another key is another list. */
  readonly listKey: RowId | null | undefined;
  readonly ids: readonly RowId[];
  readonly first: number;
  readonly last: number;
  /** Drawn besides, wherever they are. */
  readonly kept: readonly RowId[];
}

/** In the order of the list. */
export function placesDrawn({ ids, first, last, kept }: DrawnRows): number[] {
  const inView = Array.from({ length: last - first + 1 }, (_, count) => first + count);
  if (kept.length === 0) return inView;
  const others = kept.map((id) => ids.indexOf(id)).filter((place) => place >= 0);
  return [...new Set([...inView, ...others])].sort((a, b) => a - b);
}

interface ListRows extends Pick<DrawnRows, "listKey" | "ids"> {
  opensAtEnd: boolean;
  /** How many rows fill the view, as far as one can tell before they are drawn. */
  screenful: number;
}

/** Rows that came in between are drawn too: not more than this on each side. */
const MAX_SPREAD = 50;

/**
 * What to draw of a list that is new or has changed, before anything can be measured. Of a changed
 * one the same rows: what they hold (a sound that plays, a field under edit) lives on.
 */
export function rowsToDraw(drawn: DrawnRows | null, list: ListRows): DrawnRows {
  const { listKey, ids, opensAtEnd, screenful } = list;
  const known = drawn?.listKey === listKey ? drawn : null;
  const kept = known?.kept ?? [];
  const drawnIds = known?.ids.slice(known.first, known.last + 1) ?? [];
  const places = placesTogether(drawnIds, (id) => ids.indexOf(id), MAX_SPREAD).filter(
    (place) => place >= 0,
  );
  if (places.length > 0) {
    return { listKey, ids, first: Math.min(...places), last: Math.max(...places), kept };
  }
  const first = opensAtEnd ? Math.max(0, ids.length - screenful) : 0;
  return { listKey, ids, first, last: Math.min(ids.length, first + screenful) - 1, kept };
}

/**
 * Where neighbouring rows stand in the changed list: -1 for one that has gone, and for one that went
 * further than the others by more than `spread`. A person who is sorted in elsewhere, or a dialog that
 * jumps to the top, takes nobody along.
 */
export function placesTogether(
  ids: readonly RowId[],
  placeOf: (id: RowId) => number,
  spread: number,
): number[] {
  const places = ids.map(placeOf);
  const ways = places
    .map((place, index) => place - index)
    .filter((_, index) => places[index]! >= 0);
  const usual = ways.toSorted((a, b) => a - b)[ways.length >> 1] ?? 0;
  return places.map((place, index) => (Math.abs(place - index - usual) <= spread ? place : -1));
}
