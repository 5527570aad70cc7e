/**
 * The service answers in JSON or with a bare text, under whatever type. A page comes from what stands in front of
 * it: a proxy, a company's filter, the sign-in of a public network.
 */
export function isPage(body: unknown): boolean {
  return typeof body === "string" && body.trimStart().startsWith("<");
}
