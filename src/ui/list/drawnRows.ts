import type { RowId } from "./rowOffsets";

/** The rows of a list that are drawn: none while `last` stands before `first`. */
export interface DrawnRows {
  /** Another key is another list. */
  readonly listKey: RowId | null | undefined;
  readonly ids: readonly RowId[];
  readonly first: number;
  readonly last: number;
}

export interface ListRows extends Pick<DrawnRows, "listKey" | "ids"> {
  opensAtEnd: boolean;
  /** How many rows fill the view, as far as one can tell before they are drawn. */
  screenful: number;
}

/**
 * What to draw of a list that is new or has changed, before anything can be measured. Of a changed
 * one the same rows: what they hold (a sound that plays, a field under edit) lives on.
 */
export function rowsToDraw(drawn: DrawnRows | null, list: ListRows): DrawnRows {
  const { listKey, ids, opensAtEnd, screenful } = list;
  const known = drawn?.listKey === listKey ? drawn : null;
  const places = (known?.ids.slice(known.first, known.last + 1) ?? [])
    .map((id) => ids.indexOf(id))
    .filter((place) => place >= 0);
  if (places.length > 0) {
    return { listKey, ids, first: Math.min(...places), last: Math.max(...places) };
  }
  const first = opensAtEnd ? Math.max(0, ids.length - screenful) : 0;
  return { listKey, ids, first, last: Math.min(ids.length, first + screenful) - 1 };
}
