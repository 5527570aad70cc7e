/*
 * Builds a guild together with all it needs from the start, and takes one apart again. Founding
 * inserts the guild first, because membership, role, category and channels need its id, and fills
 * in the two channel fields once those channels exist. Deleting goes the other way: it collects
 * whom to tell, clears what depends on the guild, and removes the guild's row last.
 */
import type { User } from "../accounts/users";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { forgetReads } from "../messages/reads";
import { ofGuild, packsOf, removePack } from "../stickers/packs";
import { achievements, awards } from "./achievements";
import { memberIds, roomOf, syncGuildLists } from "./announce";
import { createCategory } from "./categories";
import { channelsOf, createChannel } from "./channels";
import { enlist } from "./members";
import { removeMessages } from "./messages";
import { createEveryone } from "./roles";
import { guilds, invitations, OF_GUILDS, type GuildRow } from "./rows";
import { expelFromVoice } from "./voiceRooms";

/** Founds a guild with its first channels. */
export function createGuild(
  service: Service,
  owner: User,
  given: Pick<GuildRow, "name"> & Partial<GuildRow>,
): GuildRow {
  const createdAt = isoNow(service);
  // The given fields are spread last, so they win over the defaults above them. Both channel ids
  // start as null, since no channel can exist before the guild has an id.
  const guild = guilds(service).insert({
    description: "",
    image: null,
    banner: null,
    background: null,
    ownerId: owner.id,
    createdAt,
    tag: null,
    tagColor: null,
    isOfficial: false,
    isPublic: false,
    publicCategory: null,
    pro: null,
    mainChannelId: null,
    systemChannelId: null,
    coinsBalance: 0,
    achievementLimit: 0,
    boughtStickers: 0,
    voiceParticipantLimit: 10,
    tagsEnabled: false,
    gifAvatarEnabled: false,
    ownedAvatarFrames: [],
    avatarFrame: null,
    ...given,
  });
  enlist(service, guild, owner.id, guild.createdAt);
  createEveryone(service, guild);
  const { id: categoryId } = createCategory(service, guild, "Общее");
  const first = { name: "общий", type: "text", categoryId } as const;
  guild.mainChannelId = createChannel(service, guild, first).id;
  guild.systemChannelId = createChannel(service, guild, { ...first, name: "события" }).id;
  createChannel(service, guild, { name: "Голосовой", type: "voice", categoryId });
  // Comes last, so that the owner's list is refreshed when the guild already has its channels.
  syncGuildLists(service, [owner.id], guild.id, "guild-created");
  return guild;
}

export function deleteGuild(service: Service, guild: GuildRow): void {
  const invited = invitations(service).where("guildId", guild.id);
  // Collected before the tables are emptied. People with an open invitation are told too, not just
  // members.
  const told = [...memberIds(service, guild.id), ...invited.map(({ toId }) => toId)];
  expelFromVoice(service, guild.id, "Сервер удалён.", () => true);
  // Read marks are found by room, so this needs the channels while they can still be listed.
  for (const channel of channelsOf(service, guild)) forgetReads(service, roomOf(channel.id));
  for (const table of [...OF_GUILDS, achievements, awards]) {
    table(service).deleteWhere((row) => row.guildId === guild.id);
  }
  removeMessages(service, (message) => message.guildId === guild.id);
  // Packs are looked up by owner and not by a guildId column, so the loop over the tables doesn't
  // cover them.
  for (const pack of packsOf(service, ofGuild(guild.id))) removePack(service, pack);
  guilds(service).delete(guild.id);
  syncGuildLists(service, told, guild.id, "guild-deleted");
}
