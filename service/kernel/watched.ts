/** Gives a plain value back as one that tells of every change in it, at any depth. */
export function watched<T>(value: T, watch: Watch): T {
  if (typeof value !== "object" || value === null) return value;
  for (const key in value) value[key] = watched(value[key], watch);
  return new Proxy<T & object>(value, watch);
}

/** As it comes back from the disk. What is changed in the value itself reaches no copy. */
export function copied<T>(value: T): T {
  return typeof value === "object" ? (JSON.parse(JSON.stringify(value)) as T) : value;
}

/** A class, since a large world has hundreds of thousands: with functions of its own each would be four times as large. */
export class Watch implements ProxyHandler<object> {
  readonly #onChange: () => void;

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  set(part: object, key: PropertyKey, value: unknown): boolean {
    this.#onChange();
    return Reflect.set(part, key, watched(copied(value), this));
  }

  deleteProperty(part: object, key: PropertyKey): boolean {
    this.#onChange();
    return Reflect.deleteProperty(part, key);
  }
}
