interface Source {
  subscribe: (listener: () => void) => () => void;
}

/** Runs `react` now, and again whenever one of the values that `read` takes from the stores changes. */
export function whenChanged(
  sources: readonly Source[],
  read: () => readonly unknown[],
  react: () => void,
): () => void {
  let last = read();
  react();
  const check = (): void => {
    const next = read();
    if (next.every((value, index) => Object.is(value, last[index]))) return;
    last = next;
    react();
  };
  const ends = sources.map((source) => source.subscribe(check));
  return () => {
    for (const end of ends) end();
  };
}
