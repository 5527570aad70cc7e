/*
 * Turns member records into list entries, narrows them by search and filter, and tells which roles
 * can be offered. memberEntriesOf settles roles, admin mark and canEdit once, and the other two
 * functions rely on these fields. Nothing here changes its input or reads a store; presence comes
 * in as a callback.
 */
import { EVERYONE, rolesHeldBy } from "../../core/guilds/roleRank";
import type { GuildMember, Id, Role } from "../../core/records";
import { mayManageMember, mayManageRole } from "../rights";
import type { Hierarchy, SettingsRights } from "../rights";

export type MemberFilter = "all" | "online" | "admins" | "no_roles";

/** A member in the list. */
export interface MemberEntry {
  /** Of the member record. */
  readonly id: Id;
  readonly member: GuildMember;
  /** Without the one that everybody has. */
  readonly roles: readonly Role[];
  /**
   * Serves the filter only and grants nothing.
   */
  readonly isAdmin: boolean;
  /** Whether the user may give him roles and take them away. */
  readonly canEdit: boolean;
}

export function memberEntriesOf(
  members: readonly GuildMember[],
  hierarchy: Hierarchy,
  rights: SettingsRights,
): MemberEntry[] {
  return members.map((member) => {
    // The admin mark looks at all held roles, before the common one is dropped. A role named
    // "SuperAdmin" counts by its name, one named "Ведущие" by its "guild.manage" permission.
    const held = rolesHeldBy(member, hierarchy.roleById);
    return {
      id: member.id,
      member,
      roles: held.filter(({ name }) => name !== EVERYONE),
      isAdmin: held.some(
        ({ name, permissions }) =>
          name.toLowerCase().includes("admin") || permissions?.includes("guild.manage"),
      ),
      canEdit: mayManageMember(rights, member, hierarchy),
    };
  });
}

export function findMembers(
  entries: readonly MemberEntry[],
  query: string,
  filter: MemberFilter,
  isOnline: (member: GuildMember) => boolean,
): readonly MemberEntry[] {
  const text = query.trim().toLowerCase();
  // The Record type demands a check for each filter, so a new MemberFilter value does not compile
  // until it has one.
  const passes: Readonly<Record<MemberFilter, (entry: MemberEntry) => boolean>> = {
    all: () => true,
    online: ({ member }) => isOnline(member),
    admins: ({ isAdmin }) => isAdmin,
    no_roles: ({ roles }) => roles.length === 0,
  };
  // Both conditions must hold, and the name goes first, so isOnline is asked only about members
  // whose name fits. A member without a username is found only by an empty query.
  return entries.filter(
    (entry) =>
      (entry.member.user.username ?? "").toLowerCase().includes(text) && passes[filter](entry),
  );
}

/** The roles that the user may give to the member. */
export function rolesToGive(
  { canEdit, roles: held }: MemberEntry,
  roles: readonly Role[],
  rights: SettingsRights,
): Role[] {
  if (!canEdit) return [];
  // Leaves out the common role, those already held and those beyond the user's rights; the rest
  // keep the order they came in.
  return roles.filter(
    (role) =>
      role.name !== EVERYONE &&
      !held.some(({ id }) => id === role.id) &&
      mayManageRole(rights, role),
  );
}
