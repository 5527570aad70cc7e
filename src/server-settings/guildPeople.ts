import { toId } from "../core/recordFields";
import type { GuildMember, Id, UserSummary } from "../core/records";

/** The guild's people to choose from, each with a name. */
export function peopleOf(
  members: readonly GuildMember[],
  without: Id | null = null,
): UserSummary[] {
  return members.flatMap(({ user }) => {
    const id = toId(user?.id);
    if (id === null || id === without) return [];
    return [{ ...user, id, username: user.username || `User ${id}` }];
  });
}

export function findPeople(people: readonly UserSummary[], query: string): readonly UserSummary[] {
  const text = query.trim().toLowerCase();
  return text ? people.filter(({ username }) => username.toLowerCase().includes(text)) : people;
}
