import type { RowId } from "./rowOffsets";

/** Not any field: in a list of forms each row has one, and every row would be drawn. */
const IN_HAND = "[data-in-hand]";

/**
 * The rows that have the keyboard or are selected, by their places. They stay drawn wherever the reader
 * scrolls: without them he would write into nothing, and copy only the end of what he has marked.
 */
export function rowsInHand(
  box: HTMLElement,
  rows: ReadonlyMap<RowId, HTMLElement>,
  placeOf: (id: RowId) => number,
): number[] {
  const { activeElement } = document;
  const selection = document.getSelection();
  // Whoever selects the whole page doesn't want all that was ever written.
  const isSelecting =
    selection?.isCollapsed === false &&
    [selection.anchorNode, selection.focusNode].some((end) => box.contains(end));
  const placesOf = (isMeant: (row: HTMLElement) => unknown): number[] =>
    [...rows].filter(([, row]) => isMeant(row)).map(([id]) => placeOf(id));

  // A message that is being corrected stays also when something beside it was pressed.
  const focused = placesOf((row) => row.contains(activeElement) || row.querySelector(IN_HAND));
  const selected = isSelecting ? placesOf((row) => selection.containsNode(row, true)) : [];
  return [
    // The arrow keys lead to its neighbours.
    ...focused.flatMap((place) => [place - 1, place, place + 1]),
    ...allBetween(selected),
  ];
}

/** Also those that were jumped over and never drawn. */
function allBetween(places: readonly number[]): number[] {
  if (places.length === 0) return [];
  const first = Math.min(...places);
  return Array.from({ length: Math.max(...places) - first + 1 }, (_, count) => first + count);
}
