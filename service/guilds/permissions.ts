import {
  PERMISSION_KEYS,
  type PermissionKey,
  type PermissionOverride,
} from "../../src/core/records";
import type { Service } from "../kernel/service";
import { isOver } from "../kernel/time";
import {
  categories,
  EVERYONE,
  guilds,
  roles,
  type ChannelRow,
  type GuildRow,
  type MemberRow,
  type RoleRow,
} from "./rows";

export type Rights = ReadonlySet<PermissionKey>;
/** Knows the roles and overrides, so that asking for many members stays cheap. */
type RightsOf = (member: MemberRow) => Rights;

/** One of these is enough to write something in a channel. */
export const WRITING: PermissionKey[] = ["message.send", "post.publish", "post.comment"];
const MUTED: PermissionKey[] = [...WRITING, "voice.speak"];

export function guildRights(service: Service, guild: GuildRow): RightsOf {
  const own = rolesOf(service, guild);
  return (member) => {
    if (member.userId === guild.ownerId) return new Set(PERMISSION_KEYS);
    const held = own.filter((role) => role.name === EVERYONE || member.roleIds.includes(role.id));
    const rights = new Set(held.flatMap((role) => role.permissions));
    if (isRunning(service, member.mutedUntil)) take(rights, MUTED);
    return rights;
  };
}

/** The roles together, then the overrides of the category, then those of the channel. */
export function channelRights(service: Service, channel: ChannelRow): RightsOf {
  const guild = guilds(service).get(channel.guildId)!;
  const inGuild = guildRights(service, guild);
  const everyoneId = everyoneOf(service, guild).id;
  const category = channel.categoryId && categories(service).get(channel.categoryId);
  const layers = [category ? category.overrides : [], channel.overrides].flatMap((overrides) => [
    { rows: overrides.filter((row) => row.roleId === everyoneId), forAll: true },
    { rows: overrides.filter((row) => row.roleId !== everyoneId), forAll: false },
  ]);
  return (member) => {
    const rights = new Set(inGuild(member));
    if (member.userId !== guild.ownerId) {
      for (const { rows, forAll } of layers) {
        override(rights, forAll ? rows : rows.filter((row) => member.roleIds.includes(row.roleId)));
      }
      if (isRunning(service, member.mutedUntil)) take(rights, MUTED);
    }
    // It carries the notices of the service alone, for the owner too.
    if (channel.id === guild.systemChannelId) take(rights, WRITING);
    return rights.has("channel.view") ? rights : new Set();
  };
}

/** How senior a member is; the owner stands above every role. */
export function rankOf(service: Service, guild: GuildRow, member: MemberRow): number {
  if (member.userId === guild.ownerId) return Infinity;
  const held = rolesOf(service, guild).filter((role) => member.roleIds.includes(role.id));
  return Math.max(0, ...held.map((role) => role.position));
}

export function rolesOf(service: Service, guild: GuildRow): RoleRow[] {
  return roles(service).where("guildId", guild.id);
}

export function everyoneOf(service: Service, guild: GuildRow): RoleRow {
  return rolesOf(service, guild).find((role) => role.name === EVERYONE)!;
}

/** Whether a mute, a deafening or the like still stands. */
export function isRunning(service: Service, until: string | null): boolean {
  return until !== null && !isOver(service, until);
}

/** A denial beats an allowance, whichever role it comes from. */
function override(rights: Set<PermissionKey>, rows: PermissionOverride[]): void {
  for (const key of rows.flatMap((row) => row.allow)) rights.add(key);
  take(
    rights,
    rows.flatMap((row) => row.deny),
  );
}

function take(rights: Set<PermissionKey>, keys: PermissionKey[]): void {
  for (const key of keys) rights.delete(key);
}
