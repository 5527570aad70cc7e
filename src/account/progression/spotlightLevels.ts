const SHOWN = 5;

/** The level before the current one, this one and those that follow. */
export function spotlightLevels<Level extends { level: number }>(
  levels: readonly Level[],
  currentLevel: number | null | undefined,
): readonly Level[] {
  const from = Math.max(1, (currentLevel ?? 1) - 1);
  return levels.filter(({ level }) => level >= from && level < from + SHOWN);
}
