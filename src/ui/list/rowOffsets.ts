export type RowId = string | number;

/**
 * Where the rows of a long list lie, each at the sum of the heights before it. A height belongs to its
 * row and not to a place in the list: rows put in front leave it where it was measured.
 */
export interface RowOffsets {
  readonly ids: readonly RowId[];
  /** The height of the whole list. */
  total: () => number;
  /** Of the row's upper edge; the place after the last row is the list's end. */
  top: (index: number) => number;
  /** The row at a height of the list: the one that begins there, where two meet. */
  indexAt: (height: number) => number;
  /** -1 when the list has no such row. */
  indexOf: (id: RowId) => number;
  /** Whether the row has ever been drawn, so that its height is not a guess. */
  isMeasured: (index: number) => boolean;
  setRows: (ids: readonly RowId[]) => void;
  setHeight: (index: number, height: number) => void;
  /** Another list: nothing known of the last one counts. */
  forget: () => void;
}

/** Rows that were never measured count as high as `estimate`. */
export function createRowOffsets(estimate: number): RowOffsets {
  const known = new Map<RowId, number>();
  let ids: readonly RowId[] = [];
  let heights = new Float64Array(0);
  let tops = new Float64Array(1);
  /** Tops after this place wait to be added up. */
  let settled = 0;
  let places: Map<RowId, number> | null = null;

  function settleUpTo(index: number): void {
    for (; settled < index; settled += 1) {
      tops[settled + 1] = tops[settled]! + heights[settled]!;
    }
  }

  return {
    get ids() {
      return ids;
    },
    total() {
      settleUpTo(ids.length);
      return tops[ids.length]!;
    },
    top(index) {
      settleUpTo(index);
      return tops[index] ?? 0;
    },
    indexAt(height) {
      settleUpTo(ids.length);
      let first = 0;
      let last = ids.length - 1;
      while (first < last) {
        const middle = Math.ceil((first + last) / 2);
        if (tops[middle]! <= height) first = middle;
        else last = middle - 1;
      }
      return first;
    },
    indexOf(id) {
      places ??= new Map(ids.map((rowId, index) => [rowId, index]));
      return places.get(id) ?? -1;
    },
    isMeasured: (index) => known.has(ids[index] ?? ""),
    setRows(next) {
      if (next === ids) return;
      ids = next;
      places = null;
      heights = Float64Array.from(ids, (id) => known.get(id) ?? estimate);
      tops = new Float64Array(ids.length + 1);
      settled = 0;
    },
    setHeight(index, height) {
      const id = ids[index];
      if (id === undefined || !(height > 0) || height === known.get(id)) return;
      known.set(id, height);
      heights[index] = height;
      settled = Math.min(settled, index);
    },
    forget() {
      known.clear();
      ids = [];
      heights = new Float64Array(0);
      tops = new Float64Array(1);
      settled = 0;
      places = null;
    },
  };
}
