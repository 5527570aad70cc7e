import type { Id, PermissionKey } from "../../src/core/records";
import type { User } from "../accounts/users";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { channelRights, guildRights, rankOf, type Rights } from "./permissions";
import {
  categories,
  channels,
  guilds,
  members,
  type CategoryRow,
  type ChannelRow,
  type GuildRow,
  type MemberRow,
} from "./rows";

/** Who asks: a REST call and a gateway connection both are one. */
export interface Asker {
  service: Service;
  user: User;
}

interface InGuild {
  guild: GuildRow;
  member: MemberRow;
  rights: Rights;
}
interface InChannel extends InGuild {
  channel: ChannelRow;
}

/**
 * The guild for one of its members, who must hold one of the keys when any are named. To all others
 * it does not exist.
 */
export function enterGuild(asker: Asker, guildId: Id, ...anyOf: PermissionKey[]): InGuild {
  const guild = found(guilds(asker.service).get(guildId));
  const member = found(memberOf(asker.service, guildId, asker.user.id));
  const rights = guildRights(asker.service, guild)(member);
  requireOne(rights, anyOf);
  return { guild, member, rights };
}

/** As `enterGuild`, by what the member may do in the channel itself. */
export function enterChannel(asker: Asker, channelId: Id, ...anyOf: PermissionKey[]): InChannel {
  const channel = found(channels(asker.service).get(channelId));
  const { guild, member } = enterGuild(asker, channel.guildId);
  const rights = channelRights(asker.service, channel)(member);
  if (!rights.has("channel.view")) throw refuse.right();
  requireOne(rights, anyOf);
  return { guild, member, rights, channel };
}

export function enterCategory(
  asker: Asker,
  categoryId: Id,
  key: PermissionKey,
): InGuild & { category: CategoryRow } {
  const category = found(categories(asker.service).get(categoryId));
  return { ...enterGuild(asker, category.guildId, key), category };
}

export function enterAsOwner(asker: Asker, guildId: Id): GuildRow {
  const { guild } = enterGuild(asker, guildId);
  if (guild.ownerId !== asker.user.id) throw refuse.right();
  return guild;
}

/** Who is not the owner acts only on what stands below the own highest role. */
export function requireAbove({ service, user }: Asker, guild: GuildRow, rank: number): void {
  const own = rankOf(service, guild, memberOf(service, guild.id, user.id)!);
  if (own !== Infinity && own <= rank) throw refuse.right();
}

export function memberOf(service: Service, guildId: Id, userId: Id): MemberRow | undefined {
  return members(service)
    .where("userId", userId)
    .find((member) => member.guildId === guildId);
}

function requireOne(rights: Rights, anyOf: PermissionKey[]): void {
  if (anyOf.length && !anyOf.some((key) => rights.has(key))) throw refuse.right();
}
