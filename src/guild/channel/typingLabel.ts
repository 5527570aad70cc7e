const MAX_NAMES = 3;

/** Who is writing now, in a line. */
export function typingLabel(names: readonly string[]): string {
  if (names.length === 0) return "Печатает...";
  if (names.length === 1) return `${names[0]} печатает...`;
  const first = names.slice(0, MAX_NAMES).join(", ");
  return names.length > MAX_NAMES ? `${first}, ... печатают...` : `${first} печатают...`;
}
