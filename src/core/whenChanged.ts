interface Source {
  subscribe: (listener: () => void) => () => void;
}

/** May take only the first of the values, and return a function that undoes its work. */
type Reaction<Values extends readonly unknown[]> = (
  ...values: { [Index in keyof Values]: NoInfer<Values[Index]> }
) => (() => void) | void;

/**
 * Runs `react` now, and again whenever one of the values that `read` takes from the stores changes, which it is given.
 * What it returns is called before the next run and at the end.
 */
export function whenChanged<Values extends readonly unknown[]>(
  sources: readonly Source[],
  read: () => readonly [...Values],
  react: Reaction<Values>,
): () => void {
  let last = read();
  let endWork = react(...last);
  const check = (): void => {
    const next = read();
    if (next.every((value, index) => Object.is(value, last[index]))) return;
    last = next;
    endWork?.();
    endWork = react(...last);
  };
  const ends = sources.map((source) => source.subscribe(check));
  return () => {
    for (const end of ends) end();
    endWork?.();
  };
}

/** The same for stores that are known already. */
export type Follow = <Values extends readonly unknown[]>(
  read: () => readonly [...Values],
  react: Reaction<Values>,
) => void;
