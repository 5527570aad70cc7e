/*
 * Turns a stored guild row into the record clients get, with live head counts and limits worked
 * out on each call, and announces a changed guild.
 */
import type { Guild } from "../../src/core/records";
import { onlineIds } from "../accounts/presence";
import type { User } from "../accounts/users";
import type { Service } from "../kernel/service";
import { memberIds, syncGuild, syncGuildLists } from "./announce";
import { isProGuild, proFields } from "./pro";
import type { GuildRow } from "./rows";

export function guildRecord(service: Service, guild: GuildRow, asking?: User): Guild {
  // The underscored names are only taken out so that fields lacks them. A column added to GuildRow
  // goes out to clients unless it is taken out here too.
  const { ownerId, pro: _, boughtStickers: __, createdAt: ___, ...fields } = guild;
  const people = memberIds(service, guild.id);
  const online = onlineIds(service, asking);
  return {
    ...fields,
    ...proFields(service, guild),
    owner: { id: ownerId },
    memberCount: people.length,
    onlineCount: people.filter((id) => online.has(id)).length,
    stickerLimit: stickerLimit(service, guild),
    achievementsEnabled: guild.achievementLimit > 0,
  };
}

export function stickerLimit(service: Service, guild: GuildRow): number {
  // With 10 bought stickers a pro guild may hold 210 and an ordinary one 60.
  return (isProGuild(service, guild) ? 200 : 50) + guild.boughtStickers;
}

/** What all members see of the guild has changed. */
export function tellGuildUpdated(service: Service, guild: GuildRow): void {
  // One call addresses the guild, the other each member by id.
  syncGuild(service, guild.id, "guild-updated");
  syncGuildLists(service, memberIds(service, guild.id), guild.id, "guild-updated");
}
