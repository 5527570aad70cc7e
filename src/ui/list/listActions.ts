import type { RowId } from "./rowOffsets";

/** What others ask of a list, and may have it do. */
export interface ListActions {
  /**
   * Brings an item into the middle of the view: gliding where it is near, at once from afar. Does nothing
   * for one that the list doesn't hold.
   */
  scrollToItem: (id: RowId) => void;
  /** The very end, although the rows there get their heights only on the way. */
  showEnd: () => void;
  /** The reader stays at the end, whatever grows: he has not moved away. */
  isHeldAtEnd: () => boolean;
  /** How far the view is from the list's top and end, in pixels; null while the list isn't shown. */
  distances: () => { toTop: number; toEnd: number } | null;
  itemsInView: () => readonly RowId[];
}
