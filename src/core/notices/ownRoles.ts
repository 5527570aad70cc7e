import { getGuildMembers } from "../api/guildMembers";
import { roleIdsOf } from "../guilds/roleRank";
import { listOf } from "../recordFields";
import type { Id } from "../records";

export interface OwnRoles {
  of: (guildId: Id) => Promise<ReadonlySet<Id>>;
  /** They may have changed, in that guild or in any. */
  forget: (guildId: Id | null) => void;
}

/**
 * The user's roles in his guilds. They stand in the list of a guild's people, which may be megabytes: it is
 * read when a message names a role, and not before.
 */
export function createOwnRoles(userId: Id): OwnRoles {
  const changedAt = new Map<Id, number>();
  let allChangedAt = 0;
  return {
    async of(guildId) {
      const since = Math.max(allChangedAt, changedAt.get(guildId) ?? 0);
      const members = listOf(await getGuildMembers(guildId, since));
      return new Set(roleIdsOf(members, userId));
    },
    forget(guildId) {
      if (guildId === null) allChangedAt = Date.now();
      else changedAt.set(guildId, Date.now());
    },
  };
}
