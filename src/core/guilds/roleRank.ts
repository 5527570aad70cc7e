import { toId, toIds, userOf } from "../recordFields";
import type { GuildMember, Id, Role } from "../records";

/** The role that everybody has. */
export const EVERYONE = "@everyone";

/** The most senior first; of two at one place, the younger. */
export function bySeniority(left: Role, right: Role): number {
  return (right.position ?? 0) - (left.position ?? 0) || right.id - left.id;
}

/** A member's roles. The guild's own record of a role is newer than the copy inside the member. */
export function rolesHeldBy(
  { roles }: Pick<GuildMember, "roles">,
  roleById: ReadonlyMap<Id, Role>,
): Role[] {
  return roles.flatMap((role) => {
    const [id] = toIds([role]);
    return roleById.get(id ?? 0) ?? (isWholeRole(role) ? role : []);
  });
}

/** Of the roles that somebody has in a guild with these members. */
export function roleIdsOf(members: readonly GuildMember[], userId: Id | null): Id[] {
  return toIds(members.find((member) => toId(userOf(member).id) === userId)?.roles);
}

function isWholeRole(role: GuildMember["roles"][number]): role is Role {
  return typeof role === "object" && "name" in role;
}
