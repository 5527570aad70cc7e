/**
 * The raw text of a cookie. When two cookies share the name (set for different paths or domains), nothing
 * tells which one the service expects, and the result is undefined.
 */
export function getCookie(name: string): string | undefined {
  const prefix = `${name}=`;
  const found = document.cookie
    .split(";")
    .map((cookie) => cookie.trimStart())
    .filter((cookie) => cookie.startsWith(prefix));
  return found.length === 1 ? found[0]?.slice(prefix.length) : undefined;
}
