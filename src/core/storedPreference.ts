/**
 * A value that the user's browser keeps. It is declared once, with its key, its default and the way
 * it is read; whoever needs it goes through the declaration. A browser that refuses storage behaves
 * as if nothing had ever been stored.
 */
export interface StoredPreference<T> {
  readonly key: string;
  read(): T;
  write(value: T): void;
  remove(): void;
  /** Calls back when another tab has changed the value, until the result is called. */
  follow(onChange: (value: T) => void): () => void;
}

/** "session" keeps the value for the tab only. */
type StorageName = "local" | "session";

interface Declaration<T> {
  key: string;
  /** Gets the stored text, or null when there is none; must accept anything. */
  parse: (stored: string | null) => T;
  format?: (value: T) => string;
  storage?: StorageName;
}

export function storedPreference<T>(declaration: Declaration<T>): StoredPreference<T> {
  const { key, parse, format = String, storage = "local" } = declaration;
  const area = (): Storage => areaOf(storage);
  return {
    key,
    read() {
      return parse(ifPossible(() => area().getItem(key)) ?? null);
    },
    write(value) {
      ifPossible(() => area().setItem(key, format(value)));
    },
    remove() {
      ifPossible(() => area().removeItem(key));
    },
    follow(onChange) {
      const listener = (event: StorageEvent): void => {
        if (event.key === key) onChange(parse(event.newValue));
      };
      window.addEventListener("storage", listener);
      return () => window.removeEventListener("storage", listener);
    },
  };
}

/** On is "1", and "true" from older versions; without a stored value the fallback counts. */
export function storedFlag(key: string, fallback: boolean): StoredPreference<boolean> {
  return storedPreference({
    key,
    parse: (stored) => (stored === null ? fallback : stored === "1" || stored === "true"),
    format: (value) => (value ? "1" : "0"),
  });
}

export function storedText(key: string, fallback = ""): StoredPreference<string> {
  return storedPreference({ key, parse: (stored) => stored ?? fallback });
}

interface RecordDeclaration<T> extends Pick<Declaration<T>, "key" | "storage"> {
  /** Gets null where nothing is stored, or what a hand or another version has damaged; must accept anything. */
  parse: (stored: unknown) => T;
  /** What to store of the value, when not all of it as it is. */
  format?: (value: T) => unknown;
}

/** A list or a record. */
export function storedRecord<T>({
  parse,
  format = (value) => value,
  ...declaration
}: RecordDeclaration<T>): StoredPreference<T> {
  return storedPreference<T>({
    ...declaration,
    parse: (stored) => parse(ifPossible((): unknown => JSON.parse(stored ?? "null")) ?? null),
    format: (value) => JSON.stringify(format(value)),
  });
}

/** Removes every value whose key begins so. */
export function removeStored(storage: StorageName, start: string): void {
  ifPossible(() => {
    const area = areaOf(storage);
    for (const key of Object.keys(area)) {
      if (key.startsWith(start)) area.removeItem(key);
    }
  });
}

const areaOf = (storage: StorageName): Storage =>
  storage === "local" ? window.localStorage : window.sessionStorage;

function ifPossible<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
