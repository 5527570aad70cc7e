/** "1 канал", "2 канала", "5 каналов": the number with the word that goes with it. */
export function counted(
  count: number | null | undefined,
  one: string,
  few: string,
  many: string,
): string {
  const number = Number(count) || 0;
  const [unit, rest] = [number % 10, number % 100];
  const isTeen = rest >= 11 && rest <= 14;
  const word = isTeen || unit === 0 || unit > 4 ? many : unit === 1 ? one : few;
  return `${number} ${word}`;
}
