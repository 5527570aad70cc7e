import type { CursorPage, Id } from "../../src/core/records";
import { refuse } from "../kernel/refusal";

const DEFAULT_LIMIT = 50;
const HIGHEST_LIMIT = 200;

interface PageQuery {
  query(name: string): string | undefined;
}

/** The newest page, or the one before `beforeId`, of rows in the order of their ids. */
export function pageOf<Row extends { id: Id }, Item>(
  request: PageQuery,
  rows: Row[],
  recordOf: (row: Row) => Item,
): CursorPage<Item> {
  const limit = limitOf(request);
  const beforeId = readNumber(request, "beforeId");
  const older = beforeId === undefined ? rows : rows.filter((row) => row.id < beforeId);
  const page = older.slice(-limit);
  const hasMore = page.length < older.length;
  return { items: page.map(recordOf), nextCursor: hasMore ? page[0]!.id : null, hasMore };
}

export function limitOf(request: PageQuery): number {
  return Math.min(readNumber(request, "limit") ?? DEFAULT_LIMIT, HIGHEST_LIMIT);
}

export function readNumber(request: PageQuery, name: string): number | undefined {
  const text = request.query(name);
  if (!text) return undefined;
  const value = Number(text);
  if (!Number.isInteger(value) || value < 1) throw refuse.input();
  return value;
}
