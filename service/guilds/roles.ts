import { z } from "zod";
import { PERMISSION_KEYS, type Id, type Role } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { aColor, aName, positions } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { pick } from "../kernel/world";
import { enterGuild, requireAbove, type Asker } from "./access";
import { syncGuild, tellMembers } from "./announce";
import { rankOf, rolesOf } from "./permissions";
import { byPosition } from "./positions";
import { rightsChanged } from "./rightsChanged";
import {
  categories,
  channels,
  EVERYONE,
  members,
  roles,
  type GuildRow,
  type MemberRow,
  type RoleRow,
} from "./rows";

const NEW_MEMBERS_MAY: RoleRow["permissions"] = [
  "guild.invite",
  "channel.view",
  "message.send",
  "post.comment",
  "voice.connect",
  "voice.speak",
  "voice.video",
  "voice.stream",
];

/**
 * The patch handler puts these over the role as a whole, so a client sends the flags and
 * permissions even when it changes the name alone.
 */
const changes = {
  name: aName(),
  color: aColor,
  hoist: z.boolean(),
  mentionable: z.boolean(),
  permissions: z.array(z.enum(PERMISSION_KEYS)).max(PERMISSION_KEYS.length),
};

export function createEveryone(service: Service, guild: GuildRow): RoleRow {
  // The list is copied, so that editing one guild's role can't change the defaults for the next
  // guild.
  return insert(service, guild, { name: EVERYONE, position: 0, permissions: [...NEW_MEMBERS_MAY] });
}

/** Stands just above "@everyone"; the other roles move up. */
export function createRole(
  service: Service,
  guild: GuildRow,
  given: Pick<RoleRow, "name"> & Partial<RoleRow>,
): RoleRow {
  const senior = rolesOf(service, guild).filter((role) => role.position > 0);
  // Frees position 1. With one role at 1, that role goes to 2 and the new one gets 1.
  for (const role of senior) role.position += 1;
  const role = insert(service, guild, { position: 1, ...given });
  tellOfRole(service, role, "created");
  // Without other roles nothing has moved, and the event of creation says enough.
  if (senior.length) tellOfOrder(service, guild);
  // Nobody holds the new role yet, so no rights have to be worked out again.
  syncGuild(service, guild.id, "role-created");
  return role;
}

export function giveRole(service: Service, member: MemberRow, role: RoleRow): void {
  // A role already held isn't added twice, so assigning can be repeated.
  if (!member.roleIds.includes(role.id)) member.roleIds.push(role.id);
  rightsChanged(service, member.guildId, "member-updated", member.userId);
}

export function roleRecord(row: RoleRow): Role {
  return pick(row, "id", "name", "color", "position", "hoist", "mentionable", "permissions");
}

export function roleEndpoints({ signedIn }: Api): void {
  signedIn.get("/roles/:guildId", (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "role.manage");
    return listed(call.service, guild);
  });
  signedIn.get("/roles/:guildId/public", (call) =>
    listed(call.service, enterGuild(call, call.id("guildId")).guild),
  );
  signedIn.post("/roles/:guildId", { name: aName(), color: aColor.nullish() }, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "role.manage");
    requireAbove(call, guild, 0);
    const { name, color } = call.body;
    refuseReserved(name);
    return roleRecord(createRole(call.service, guild, { name, color: color || null }));
  });
  signedIn.patch("/roles/:guildId/reorder", { roles: positions }, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "role.manage");
    // If an id comes twice, its last position counts. Ids that aren't roles of this guild have no
    // effect.
    reorder(call, guild, new Map(call.body.roles.map(({ id, position }) => [id, position])));
  });
  signedIn.patch("/roles/:id", changes, (call) => {
    const { role } = enterRole(call, call.id("id"));
    const { color, ...values } = call.body;
    if (values.name !== role.name) refuseReserved(values.name, role.name);
    // Taken as text before the assignment overwrites the list. The same keys in another order
    // count as a change.
    const before = String(role.permissions);
    Object.assign(role, values, { color: color || null });
    tellOfRole(call.service, role, "updated");
    if (String(role.permissions) === before) {
      syncGuild(call.service, role.guildId, "role-updated");
    } else {
      rightsChanged(call.service, role.guildId, "permissions-updated");
    }
    return roleRecord(role);
  });
  signedIn.delete("/roles/:id", (call) => {
    const { guild, role } = enterRole(call, call.id("id"));
    if (role.name === EVERYONE) throw refuse.conflict("Роль @everyone нельзя удалить.");
    removeRole(call.service, guild, role);
  });
  signedIn.post("/roles/:id/assign/:memberId", (call) => {
    const { role, member } = enterAssignment(call, call.id("id"), call.id("memberId"));
    giveRole(call.service, member, role);
  });
  signedIn.delete("/roles/:id/unassign/:memberId", (call) => {
    const { role, member } = enterAssignment(call, call.id("id"), call.id("memberId"));
    // Taking away a role that the member doesn't hold leaves his list with the same ids.
    member.roleIds = member.roleIds.filter((id) => id !== role.id);
    rightsChanged(call.service, member.guildId, "member-updated", member.userId);
  });
}

interface Held {
  guild: GuildRow;
  role: RoleRow;
}

/**
 * Finds the guild through the role itself, so the right is checked where the role belongs. The
 * rank must be above the role: one's own highest role is refused as well.
 */
function enterRole(asker: Asker, roleId: Id): Held {
  const role = found(roles(asker.service).get(roleId));
  const { guild } = enterGuild(asker, role.guildId, "role.manage");
  requireAbove(asker, guild, role.position);
  return { guild, role };
}

function enterAssignment(asker: Asker, roleId: Id, memberId: Id): Held & { member: MemberRow } {
  const { guild, role } = enterRole(asker, roleId);
  const member = members(asker.service).get(memberId);
  if (member?.guildId !== guild.id || role.name === EVERYONE) throw refuse.unknown();
  // The member must rank below the asker too, not just the role.
  requireAbove(asker, guild, rankOf(asker.service, guild, member));
  return { guild, role, member };
}

/** Everybody holds the role of this name, and it is found by it. */
function refuseReserved(...names: string[]): void {
  if (names.some((name) => name.toLowerCase() === EVERYONE)) {
    throw refuse.input("Имя @everyone занято.");
  }
}

function insert(
  service: Service,
  guild: GuildRow,
  given: Pick<RoleRow, "name" | "position"> & Partial<RoleRow>,
): RoleRow {
  return roles(service).insert({
    guildId: guild.id,
    color: null,
    hoist: false,
    mentionable: false,
    permissions: [],
    ...given,
  });
}

function listed(service: Service, guild: GuildRow): Role[] {
  return rolesOf(service, guild).toSorted(byPosition).toReversed().map(roleRecord);
}

/** "@everyone" stays at 0 wherever a client has put it. */
function reorder(asker: Asker, guild: GuildRow, wanted: Map<Id, number>): void {
  const { service } = asker;
  const before = rolesOf(service, guild)
    .filter((role) => role.position > 0)
    .toSorted(byPosition);
  // A role that the client left out competes with the position it has now.
  const place = ({ id, position }: RoleRow) => ({ id, position: wanted.get(id) ?? position });
  const after = before.toSorted((a, b) => byPosition(place(a), place(b)));
  // Compares places in the order, not the numbers sent: a request that leaves the order as it is
  // displaces nobody.
  const displaced = before.filter((role, index) => role !== after[index]);
  // The highest role that would move decides, by its old position, so this must come before the
  // renumbering. With roles at 1, 2 and 3, sending the lowest to 9 moves all three and takes a
  // rank above 3.
  requireAbove(asker, guild, Math.max(0, ...displaced.map((role) => role.position)));
  // Numbers anew from 1 without gaps. Wanted places 0 and 2 become 1 and 2.
  for (const [index, role] of after.entries()) role.position = index + 1;
  tellOfOrder(service, guild);
  syncGuild(service, guild.id, "roles-reordered");
}

/**
 * Removes the role and then its id from members and from the overrides of channels and categories,
 * so that nothing refers to a role that is gone. The other roles keep their positions; a gap
 * closes at the next reordering.
 */
function removeRole(service: Service, guild: GuildRow, role: RoleRow): void {
  roles(service).delete(role.id);
  for (const member of members(service).filter((row) => row.roleIds.includes(role.id))) {
    member.roleIds = member.roleIds.filter((id) => id !== role.id);
  }
  for (const place of [...channels(service).all(), ...categories(service).all()]) {
    place.overrides = place.overrides.filter((row) => row.roleId !== role.id);
  }
  const payload = { guildId: guild.id, roleId: role.id };
  tellMembers(service, guild.id, "guild.role.deleted", payload);
  rightsChanged(service, guild.id, "permissions-updated");
}

function tellOfRole(service: Service, role: RoleRow, change: "created" | "updated"): void {
  const { guildId } = role;
  tellMembers(service, guildId, `guild.role.${change}`, { guildId, role: roleRecord(role) });
}

function tellOfOrder(service: Service, guild: GuildRow): void {
  const items = rolesOf(service, guild).map(({ id, position }) => ({ id, position }));
  tellMembers(service, guild.id, "guild.roles.reordered", { guildId: guild.id, items });
}
