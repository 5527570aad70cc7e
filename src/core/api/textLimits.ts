/** Limits of the service, in UTF-16 code units. */
export const USERNAME_MAX_LENGTH = 32;
export const GUILD_NAME_MAX_LENGTH = 32;

/** Cuts a text to a limit, before a letter or emoji that would be torn; a limit that is no positive number cuts nothing. */
export function clampTextLength(
  value: string | number | null | undefined,
  maxLength: number,
): string {
  const text = String(value ?? "");
  if (!(maxLength > 0) || text.length <= maxLength) return text;
  return text.slice(0, new Intl.Segmenter().segment(text).containing(maxLength)?.index);
}
