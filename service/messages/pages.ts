import type { CursorPage, Id } from "../../src/core/records";
import type { Call } from "../kernel/api";

const HIGHEST_LIMIT = 200;
/** Letters. A text may be as long as a book, and a list of fifty such would hold the service and its reader alike. */
const LONGEST_ANSWER = 1_000_000;

type Asked = Pick<Call, "number">;

/** The newest page, or the one before `beforeId`, of rows in the order of their ids. */
export function pageOf<Row extends { id: Id; content: string }, Item>(
  asked: Asked,
  rows: Row[],
  recordOf: (row: Row) => Item,
): CursorPage<Item> {
  const beforeId = asked.number("beforeId");
  const older = beforeId ? rows.filter((row) => row.id < beforeId) : rows;
  const page = newestOf(asked, older);
  const hasMore = page.length < older.length;
  return { items: page.map(recordOf), nextCursor: hasMore ? page[0]!.id : null, hasMore };
}

/** The last of the rows, as many as one answer carries. */
export function newestOf<Row extends { content: string }>(
  asked: Asked,
  rows: Row[],
  usual?: number,
): Row[] {
  return firstOf(rows.slice(-limitOf(asked, usual)).reverse()).reverse();
}

/** As many rows as one answer carries; whatever its length, there is always one. */
export function firstOf<Row extends { content: string }>(rows: Row[]): Row[] {
  let letters = 0;
  const last = rows.findIndex(({ content }) => (letters += content.length) > LONGEST_ANSWER);
  return last < 0 ? rows : rows.slice(0, last + 1);
}

export function limitOf(asked: Asked, usual = 50): number {
  return Math.min(asked.number("limit") || usual, HIGHEST_LIMIT);
}
