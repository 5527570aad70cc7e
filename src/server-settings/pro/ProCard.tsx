/** The guild's PRO, in the general tab. */
export function ProCard() {
  return null;
}
