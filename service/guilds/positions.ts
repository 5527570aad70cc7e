import type { Id } from "../../src/core/records";
import { refuse } from "../kernel/refusal";

interface Placed {
  id: Id;
  position: number;
}

/** Moves rows to the places that a client has sent for them; all must be among the guild's own. */
export function reposition(rows: Placed[], items: Placed[]): void {
  const moves = items.map(({ id, position }) => ({ row: rows.find((r) => r.id === id), position }));
  if (moves.some(({ row }) => !row)) throw refuse.unknown();
  for (const { row, position } of moves) row!.position = position;
}

export function nextPosition(rows: Placed[]): number {
  return Math.max(0, ...rows.map((row) => row.position)) + 1;
}

export function byPosition(a: Placed, b: Placed): number {
  return a.position - b.position || a.id - b.id;
}
