/** Entries that show the same as before stay the same, so that only changed ones are drawn again. */
export function keepUnchanged<T extends object>(
  previous: readonly T[],
  next: readonly T[],
  idOf: (entry: T) => unknown = (entry) => (entry as { readonly id?: unknown }).id,
): readonly T[] {
  const held = new Map(previous.map((entry) => [idOf(entry), entry]));
  const entries = next.map((entry) => {
    const old = held.get(idOf(entry));
    return old && showsTheSame(old, entry) ? old : entry;
  });
  const isSame =
    entries.length === previous.length &&
    entries.every((entry, index) => entry === previous[index]);
  return isSame ? previous : entries;
}

function showsTheSame<T extends object>(left: T, right: T): boolean {
  const keys = Object.keys({ ...left, ...right }) as (keyof T)[];
  return keys.every((key) => Object.is(left[key], right[key]));
}
