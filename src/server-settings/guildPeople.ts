/*
 * Turns guild members into people to pick from and narrows them by typed text.
 */
import { shownName } from "../core/people/shownName";
import { toId } from "../core/recordFields";
import type { GuildMember, Id, UserSummary } from "../core/records";

export function nameOf({ id, username }: Pick<UserSummary, "id" | "username">): string {
  return shownName(username) || `User ${id}`;
}

/** The guild's people to choose from, each with a name that can be shown. */
export function peopleOf(
  members: readonly GuildMember[],
  without: Id | null = null,
): UserSummary[] {
  return members.flatMap(({ user }) => {
    const id = toId(user?.id);
    // A member without a usable id can't be chosen, so he is dropped like the one left out.
    if (id === null || id === without) return [];
    return [{ ...user, id, username: nameOf(user) }];
  });
}

export function findPeople(people: readonly UserSummary[], query: string): readonly UserSummary[] {
  const text = query.trim().toLowerCase();
  // A blank query gives back the same array, not a copy.
  return text ? people.filter(({ username }) => username.toLowerCase().includes(text)) : people;
}
