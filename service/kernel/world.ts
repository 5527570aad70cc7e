import { Table, type Row, type StoredTable } from "./table";

/** Everything the service knows, as tables of plain rows; storage.ts keeps it on the disk. */
export class World {
  readonly #tables = new Map<string, Table<Row>>();

  table(name: string): Table<Row> {
    let table = this.#tables.get(name);
    if (!table) this.#tables.set(name, (table = new Table()));
    return table;
  }

  /** For tools that hold a world and no service. */
  get world(): this {
    return this;
  }

  /** In bytes, as its rows were last written; each row counts for the average of its line until it changes. */
  get size(): number {
    return [...this.#tables.values()].reduce((size, table) => size + table.size, 0);
  }

  /** Clients may know rows that a crash has taken: nothing new may come under their ids. */
  skipIds(): void {
    for (const table of this.#tables.values()) table.skipIds();
  }

  /** Takes in what `takeChanges` gave. */
  restore(text: string): void {
    const tables = Object.entries(JSON.parse(text) as Record<string, StoredTable>);
    if (tables.length === 0) throw new Error("It is empty");
    const rowCount = tables.reduce((count, [, { rows }]) => count + rows.length, 0);
    for (const [name, table] of tables) {
      this.table(name).restore(table, Buffer.byteLength(text) / rowCount);
    }
  }

  /**
   * What has changed since the last time, as JSON with a StoredTable for each table; empty when nothing has. Of a
   * large change only the first part, when there is a `longest`.
   */
  takeChanges(longest = Infinity): string {
    const tables: string[] = [];
    let left = longest;
    for (const [name, table] of this.#tables) {
      const text = left > 0 ? table.takeChanges(left) : "";
      if (text) tables.push(`"${name}":${text}`);
      left -= text.length;
    }
    return tables.length > 0 ? `{${tables.join()}}` : "";
  }

  get hasChanges(): boolean {
    return [...this.#tables.values()].some((table) => table.hasChanges);
  }

  /** All of it counts as changed. */
  forgetWritten(): void {
    for (const table of this.#tables.values()) table.forgetWritten();
  }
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
