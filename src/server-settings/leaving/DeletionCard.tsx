/** The end of the guild, in the general tab. */
export function DeletionCard() {
  return null;
}
