import { z } from "zod";
import {
  OVERRIDABLE_PERMISSION_KEYS,
  type Id,
  type PermissionKey,
  type PermissionOverride,
} from "../../src/core/records";
import type { Api } from "../kernel/api";
import { anId } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { enterCategory, enterChannel, requireAbove, type Asker } from "./access";
import { tellOfChannel } from "./announce";
import { channelRights, rolesOf } from "./permissions";
import { rightsChanged } from "./rightsChanged";
import { channels, type ChannelRow, type GuildRow } from "./rows";

const keys = z.array(z.enum(OVERRIDABLE_PERMISSION_KEYS)).max(OVERRIDABLE_PERMISSION_KEYS.length);
const shape = { overrides: z.array(z.object({ roleId: anId, allow: keys, deny: keys })) };

/** What roles may do in one channel, or in all channels of a category. */
export function overrideEndpoints({ signedIn }: Api): void {
  signedIn.get("/channels/:id/permissions/me", (call) => {
    const { channel, member } = enterChannel(call, call.id("id"));
    return [...channelRights(call.service, channel)(member)];
  });
  signedIn.get(
    "/channels/:id/permissions",
    (call) => enterChannel(call, call.id("id"), "channel.manage").channel.overrides,
  );
  signedIn.patch("/channels/:id/permissions", shape, (call) => {
    const { guild, channel } = enterChannel(call, call.id("id"), "channel.manage");
    requireRoles(call, guild, channel.overrides, call.body.overrides);
    channel.overrides = call.body.overrides;
    announce(call.service, channel.guildId, [channel]);
  });
  signedIn.get(
    "/channel-categories/:id/permissions",
    (call) => enterCategory(call, call.id("id"), "channel.manage").category.overrides,
  );
  signedIn.patch("/channel-categories/:id/permissions", shape, (call) => {
    const { guild, category } = enterCategory(call, call.id("id"), "channel.manage");
    requireRoles(call, guild, category.overrides, call.body.overrides);
    category.overrides = call.body.overrides;
    const inside = channels(call.service).filter((row) => row.categoryId === category.id);
    announce(call.service, category.guildId, inside);
  });
}

/** Clients send the whole list; of it only what concerns lower roles may have changed. */
function requireRoles(
  asker: Asker,
  guild: GuildRow,
  before: PermissionOverride[],
  after: PermissionOverride[],
): void {
  const known = rolesOf(asker.service, guild);
  const isKnown = ({ roleId }: PermissionOverride): boolean =>
    known.some((role) => role.id === roleId);
  // All rows are looked at whenever somebody does something there, so there are no more of them than roles.
  if (after.length > known.length || !after.every(isKnown)) throw refuse.unknown();
  for (const { id, position } of known) {
    if (decisionsOf(before, id) !== decisionsOf(after, id)) requireAbove(asker, guild, position);
  }
}

function decisionsOf(rows: PermissionOverride[], roleId: Id): string {
  const own = rows.filter((row) => row.roleId === roleId);
  const [allowed, denied] = [own.flatMap((row) => row.allow), own.flatMap((row) => row.deny)];
  return OVERRIDABLE_PERMISSION_KEYS.map((key) => {
    return denied.includes(key) ? "-" : allowed.includes(key) ? "+" : " ";
  }).join("");
}

function announce(service: Service, guildId: Id, changed: ChannelRow[]): void {
  for (const channel of changed) tellOfChannel(service, "guild.channel.updated", channel);
  rightsChanged(service, guildId, "permissions-updated");
}

/**
 * What holds in a channel once its category is gone. A row for everybody in the channel has the last
 * word over all rows of the category, as it had before.
 */
export function inherited(
  own: PermissionOverride[],
  above: PermissionOverride[],
  everyoneId: Id,
): PermissionOverride[] {
  const rowOf = (rows: PermissionOverride[], roleId: Id): PermissionOverride =>
    rows.find((row) => row.roleId === roleId) ?? { roleId, allow: [], deny: [] };
  const settled = keysOf(rowOf(own, everyoneId));
  // In one list with what the channel allows to a role, a denial that says nothing new would beat it.
  const needless = rowOf(above, everyoneId).deny.filter(
    (key) =>
      !above.some((row) => row.allow.includes(key) && !rowOf(own, row.roleId).allow.includes(key)),
  );
  return [...new Set([...above, ...own].map((row) => row.roleId))].map((roleId) => {
    const row = rowOf(own, roleId);
    const decided = new Set([...settled, ...keysOf(row)]);
    const { allow, deny } = rowOf(above, roleId);
    const isOpen = (key: PermissionKey): boolean => !decided.has(key);
    const saysMore = (key: PermissionKey): boolean =>
      roleId === everyoneId || !needless.includes(key);
    return {
      roleId,
      allow: [...row.allow, ...allow.filter(isOpen)],
      deny: [...row.deny, ...deny.filter((key) => isOpen(key) && saysMore(key))],
    };
  });
}

function keysOf(row: PermissionOverride): PermissionKey[] {
  return [...row.allow, ...row.deny];
}
