import { rolesHeldBy } from "../core/guilds/roleRank";
import { ownerIdOf, toId } from "../core/recordFields";
import type { GuildMember, Id, PermissionKey, Role } from "../core/records";
import type { OpenGuild } from "./openGuild";

/** What the user may do with the guild. */
export interface SettingsRights {
  readonly isOwner: boolean;
  readonly canManageGuild: boolean;
  readonly canManageRoles: boolean;
  readonly canManageChannels: boolean;
  readonly canCreateChannels: boolean;
  readonly canManageStickers: boolean;
  readonly canKickMembers: boolean;
  readonly canBanMembers: boolean;
  /** One of the rights over members opens the list of bans. */
  readonly canModerateMembers: boolean;
  /** The place of his highest role: he acts only on what stands below it. */
  readonly rank: number;
}

/** Who stands above whom. */
export interface Hierarchy {
  readonly ownerId: Id | null;
  readonly roleById: ReadonlyMap<Id, Role>;
}

/** Above every role. */
const OWNER_RANK = Number.MAX_SAFE_INTEGER;

export function hierarchyOf({ guild, roles }: Pick<OpenGuild, "guild" | "roles">): Hierarchy {
  return {
    ownerId: guild && ownerIdOf(guild),
    roleById: new Map(roles.map((role) => [role.id, role])),
  };
}

function rankOf(member: GuildMember, { ownerId, roleById }: Hierarchy): number {
  if (ownerId !== null && toId(member.user?.id) === ownerId) return OWNER_RANK;
  return Math.max(0, ...rolesHeldBy(member, roleById).map(({ position }) => position ?? 0));
}

type Facts = Pick<OpenGuild, "guild" | "roles" | "members" | "guildPermissions">;

export function rightsIn(facts: Facts, userId: Id | null): SettingsRights {
  const hierarchy = hierarchyOf(facts);
  const isOwner = userId !== null && hierarchy.ownerId === userId;
  const may = (...keys: PermissionKey[]): boolean =>
    isOwner || keys.some((key) => facts.guildPermissions.has(key));
  const own = facts.members.find(({ user }) => toId(user?.id) === userId);
  return {
    isOwner,
    canManageGuild: may("guild.manage"),
    canManageRoles: may("role.manage"),
    canManageChannels: may("channel.manage"),
    canCreateChannels: may("channel.create"),
    canManageStickers: may("sticker.manage"),
    canKickMembers: may("member.kick"),
    canBanMembers: may("member.ban"),
    canModerateMembers: may("member.kick", "member.ban", "member.mute", "member.deafen"),
    rank: isOwner ? OWNER_RANK : own ? rankOf(own, hierarchy) : 0,
  };
}

const isBelow = ({ rank }: SettingsRights, role: Role): boolean => (role.position ?? 0) < rank;

/** The role's name, look, permissions and place, and who has it. */
export function mayManageRole(rights: SettingsRights, role: Role): boolean {
  return rights.canManageRoles && isBelow(rights, role);
}

/** What the role may do in one channel or category. */
export function mayOverrideRole(rights: SettingsRights, role: Role): boolean {
  return rights.canManageChannels && isBelow(rights, role);
}

/** A new role begins just above the one that everybody has. */
export function mayCreateRole({ canManageRoles, rank }: SettingsRights): boolean {
  return canManageRoles && rank > 0;
}

/** Which roles the member has. */
export function mayManageMember(
  rights: SettingsRights,
  member: GuildMember,
  hierarchy: Hierarchy,
): boolean {
  return rights.canManageRoles && (rights.isOwner || rankOf(member, hierarchy) < rights.rank);
}

/** Kick or ban him, given the right to it: nobody does it to himself. */
export function maySendAway(
  rights: SettingsRights,
  member: GuildMember,
  hierarchy: Hierarchy,
  userId: Id | null,
): boolean {
  return toId(member.user?.id) !== userId && rankOf(member, hierarchy) < rights.rank;
}
