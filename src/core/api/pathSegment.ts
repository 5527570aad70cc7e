/**
 * Free text as one segment of a request path. "." and ".." stay as they are under percent-encoding
 * and would lead to another address, so they are refused.
 */
export function pathSegment(text: string): string {
  if (text === "." || text === "..") {
    throw new Error(`"${text}" cannot stand in a request path`);
  }
  return encodeURIComponent(text);
}
