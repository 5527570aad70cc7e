import type { Id } from "../../src/core/records";

/** More than are given between two writings of the world. */
const SKIPPED_IDS = 10_000;

/** Everything the service knows, as tables of plain rows; storage.ts writes it to disk as a whole. */
export class World {
  readonly #tables = new Map<string, Table<Row>>();

  constructor(stored: StoredWorld = {}) {
    for (const [name, table] of Object.entries(stored)) {
      this.#tables.set(name, new Table(table));
    }
  }

  table(name: string): Table<Row> {
    let table = this.#tables.get(name);
    if (!table) this.#tables.set(name, (table = new Table()));
    return table;
  }

  /** For tools that hold a world and no service. */
  get world(): this {
    return this;
  }

  /** Clients may know rows that a crash has taken: nothing new may come under their ids. */
  skipIds(): void {
    for (const table of this.#tables.values()) table.skipIds();
  }

  toJSON(): StoredWorld {
    return Object.fromEntries([...this.#tables].map(([name, table]) => [name, table.toJSON()]));
  }
}

export type StoredWorld = Record<string, StoredTable>;
interface StoredTable {
  lastId: Id;
  rows: Row[];
}

interface Row {
  id: Id;
}

export class Table<T extends Row> {
  readonly #rows = new Map<Id, T>();
  /** By column, then by value; made when first asked for. */
  readonly #indexes = new Map<keyof T, Map<unknown, Set<T>>>();
  /** Kept apart from the rows, so that the id of a deleted row never names another one. */
  #lastId: Id;

  constructor(stored: { lastId: Id; rows: T[] } = { lastId: 0, rows: [] }) {
    this.#lastId = stored.lastId;
    for (const row of stored.rows) this.#rows.set(row.id, row);
  }

  insert(values: Omit<T, "id">): T {
    const row = { id: ++this.#lastId, ...values } as T;
    this.#rows.set(row.id, row);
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
  }

  toJSON(): { lastId: Id; rows: T[] } {
    return { lastId: this.#lastId, rows: this.all() };
  }
}

function setIn<T>(index: Map<unknown, Set<T>>, value: unknown): Set<T> {
  let rows = index.get(value);
  if (!rows) index.set(value, (rows = new Set()));
  return rows;
}

/**
 * Declares a table next to the code that knows it: `const users = defineTable<UserRow>("users")`,
 * then `users(service).get(id)`.
 */
export function defineTable<T extends Row>(
  name: string,
): (service: { readonly world: World }) => Table<T> {
  return ({ world }) => world.table(name) as unknown as Table<T>;
}

/** The fields of a row that may be seen: whatever is added to the row later stays inside. */
export function pick<T extends object, K extends keyof T>(row: T, ...keys: K[]): Pick<T, K> {
  return Object.fromEntries(keys.map((key) => [key, row[key]])) as Pick<T, K>;
}
