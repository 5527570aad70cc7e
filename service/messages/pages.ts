import type { CursorPage, Id } from "../../src/core/records";
import type { Call } from "../kernel/api";

const HIGHEST_LIMIT = 200;

type Asked = Pick<Call, "number">;

/** The newest page, or the one before `beforeId`, of rows in the order of their ids. */
export function pageOf<Row extends { id: Id }, Item>(
  asked: Asked,
  rows: Row[],
  recordOf: (row: Row) => Item,
): CursorPage<Item> {
  const beforeId = asked.number("beforeId");
  const older = beforeId ? rows.filter((row) => row.id < beforeId) : rows;
  const page = older.slice(-limitOf(asked));
  const hasMore = page.length < older.length;
  return { items: page.map(recordOf), nextCursor: hasMore ? page[0]!.id : null, hasMore };
}

export function limitOf(asked: Asked, usual = 50): number {
  return Math.min(asked.number("limit") || usual, HIGHEST_LIMIT);
}
