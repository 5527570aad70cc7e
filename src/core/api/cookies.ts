/**
 * The raw text of a cookie. Two cookies of one name (from different paths or domains) can't be told
 * apart here, so neither is believed.
 */
export function getCookie(name: string): string | undefined {
  const prefix = `${name}=`;
  const found = document.cookie
    .split(";")
    .map((cookie) => cookie.trimStart())
    .filter((cookie) => cookie.startsWith(prefix));
  return found.length === 1 ? found[0]?.slice(prefix.length) : undefined;
}
