/** Entries that show the same as before stay the same, so that only changed ones are drawn again. */
export function keepUnchanged<T extends { readonly id: unknown }>(
  previous: readonly T[],
  next: readonly T[],
): readonly T[] {
  const held = new Map(previous.map((entry) => [entry.id, entry]));
  const entries = next.map((entry) => {
    const old = held.get(entry.id);
    return old && showsTheSame(old, entry) ? old : entry;
  });
  const isSame =
    entries.length === previous.length &&
    entries.every((entry, index) => entry === previous[index]);
  return isSame ? previous : entries;
}

function showsTheSame<T extends object>(left: T, right: T): boolean {
  return (Object.keys(left) as (keyof T)[]).every((key) => Object.is(left[key], right[key]));
}
