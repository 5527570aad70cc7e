import type { Id } from "../../src/core/records";
import { copied, Watch, watched } from "./watched";

/** More than are given between two writings of the world. */
const SKIPPED_IDS = 10_000;

export interface Row {
  id: Id;
}

/** A table as it is written, or what has changed in it. */
export interface StoredTable<T extends Row = Row> {
  lastId: Id;
  rows: T[];
  gone?: Id[];
}

/** Plain rows, free to be changed by whoever gets them: each notes its changes by itself. */
export class Table<T extends Row> {
  readonly #rows = new Map<Id, T>();
  /** The same ones unwatched, of which JSON is made in half the time. */
  readonly #plain = new Map<Id, T>();
  /** By column, then by value; made when first asked for. */
  readonly #indexes = new Map<keyof T, Map<unknown, Set<T>>>();
  /** Kept apart from the rows, so that the id of a deleted row never names another one. */
  #lastId = 0;
  /** Rows that are not yet written as they are now, the deleted ones included. */
  readonly #changed = new Set<Id>();
  #isLastIdWritten = false;
  /** The bytes of each row that is written, and of all. */
  readonly #sizes = new Map<Id, number>();
  #size = 0;

  insert(values: Omit<T, "id">): T {
    const row = this.#keep(copied({ id: ++this.#lastId, ...values } as T));
    this.#changed.add(row.id);
    this.#isLastIdWritten = false;
    for (const [column, index] of this.#indexes) setIn(index, row[column]).add(row);
    return row;
  }

  get(id: Id): T | undefined {
    return this.#rows.get(id);
  }

  /** In the order of insertion. */
  all(): T[] {
    return [...this.#rows.values()];
  }

  find(matches: (row: T) => boolean): T | undefined {
    for (const row of this.#rows.values()) if (matches(row)) return row;
    return undefined;
  }

  filter(matches: (row: T) => boolean): T[] {
    return this.all().filter(matches);
  }

  /** The rows with a value in a column that never changes, found without looking at all others. */
  where<Column extends keyof T>(column: Column, value: T[Column]): T[] {
    let index = this.#indexes.get(column);
    if (!index) {
      this.#indexes.set(column, (index = new Map()));
      for (const row of this.#rows.values()) setIn(index, row[column]).add(row);
    }
    return [...(index.get(value) ?? [])];
  }

  delete(id: Id): void {
    const row = this.#rows.get(id);
    if (!row) return;
    this.#rows.delete(id);
    this.#plain.delete(id);
    this.#changed.add(id);
    this.#noteSize(id, 0);
    for (const [column, index] of this.#indexes) setIn(index, row[column]).delete(row);
  }

  /** Gives the rows that are gone. */
  deleteWhere(matches: (row: T) => boolean): T[] {
    const gone = this.filter(matches);
    for (const row of gone) this.delete(row.id);
    return gone;
  }

  /** Drops the oldest rows but for so many. */
  keepNewest(count: number): void {
    for (const id of this.#rows.keys()) {
      if (this.#rows.size <= count) return;
      this.delete(id);
    }
  }

  skipIds(): void {
    this.#lastId += SKIPPED_IDS;
    this.#isLastIdWritten = false;
  }

  get size(): number {
    return this.#size;
  }

  restore({ lastId, rows, gone = [] }: StoredTable<T>, rowSize: number): void {
    this.#lastId = lastId;
    for (const row of rows) {
      this.#keep(row);
      this.#noteSize(row.id, rowSize);
    }
    for (const id of gone) this.delete(id);
    this.#changed.clear();
    this.#isLastIdWritten = true;
  }

  get hasChanges(): boolean {
    return this.#changed.size > 0 || !this.#isLastIdWritten;
  }

  /** A StoredTable as text with what has changed since the last time, or with the first of it; empty without changes. */
  takeChanges(longest: number): string {
    if (!this.hasChanges) return "";
    const rows: string[] = [];
    const gone: Id[] = [];
    let length = 0;
    for (const id of this.#changed) {
      if (length > longest) break;
      this.#changed.delete(id);
      const row = this.#plain.get(id);
      const text = row ? JSON.stringify(row) : "";
      if (row) rows.push(text);
      else gone.push(id);
      this.#noteSize(id, Buffer.byteLength(text));
      length += text.length;
    }
    this.#isLastIdWritten = true;
    return `{"lastId":${this.#lastId},"rows":[${rows.join()}],"gone":[${gone.join()}]}`;
  }

  /** All of it is to be written again. */
  forgetWritten(): void {
    this.#changed.clear();
    for (const id of this.#rows.keys()) this.#changed.add(id);
    this.#isLastIdWritten = false;
  }

  #keep(plain: T): T {
    const { id } = plain;
    const row = watched(plain, new Watch(() => this.#changed.add(id)));
    this.#rows.set(id, row);
    this.#plain.set(id, plain);
    return row;
  }

  #noteSize(id: Id, size: number): void {
    this.#size += size - (this.#sizes.get(id) ?? 0);
    if (size > 0) this.#sizes.set(id, size);
    else this.#sizes.delete(id);
  }
}

function setIn<T>(index: Map<unknown, Set<T>>, value: unknown): Set<T> {
  let rows = index.get(value);
  if (!rows) index.set(value, (rows = new Set()));
  return rows;
}
