interface Source {
  subscribe: (listener: () => void) => () => void;
}

/**
 * Runs `react` now, and again whenever one of the values that `read` takes from the stores changes. It may
 * return a function that undoes its work. That is called before the next run and at the end.
 */
export function whenChanged(
  sources: readonly Source[],
  read: () => readonly unknown[],
  react: () => (() => void) | void,
): () => void {
  let last = read();
  let endWork = react();
  const check = (): void => {
    const next = read();
    if (next.every((value, index) => Object.is(value, last[index]))) return;
    last = next;
    endWork?.();
    endWork = react();
  };
  const ends = sources.map((source) => source.subscribe(check));
  return () => {
    for (const end of ends) end();
    endWork?.();
  };
}
