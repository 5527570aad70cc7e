import type { Id } from "../../core/records";

/**
 * For what outlives its dialog: each guild has its own, so that what is on its way in one is neither shown nor
 * refused in another.
 */
export function forEachGuild<T>(create: (guildId: Id) => T): (guildId: Id) => T {
  const made = new Map<Id, T>();
  return (guildId) => {
    const known = made.get(guildId) ?? create(guildId);
    made.set(guildId, known);
    return known;
  };
}
