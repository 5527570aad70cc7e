/*
 * Creates, lists, moves, reorders and deletes the channels of a guild. Endpoints check rights and
 * input, then hand over to functions that change the rows and tell the members; createChannel,
 * channelsOf and visibleChannels are exported for use elsewhere. Positions are given out per
 * category, so a channel gets a new one when it changes category. Deleting touches the most state:
 * voice, messages, read marks and perhaps the guild's main channel.
 */
import { z } from "zod";
import type { Id } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { aName, anId, positions } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { forgetReads } from "../messages/reads";
import { enterChannel, enterGuild } from "./access";
import { channelRecord, roomOf, syncGuild, tellMembers, tellOfChannel } from "./announce";
import { tellGuildUpdated } from "./guildRecord";
import { removeMessages } from "./messages";
import { channelRights } from "./permissions";
import { byPosition, nextPosition, reposition } from "./positions";
import { isProGuild } from "./pro";
import { rightsChanged } from "./rightsChanged";
import { categories, channels, type ChannelRow, type GuildRow, type MemberRow } from "./rows";
import { expelFromVoice } from "./voiceRooms";

const aType = z.enum(["text", "voice", "post"]);

export function createChannel(
  service: Service,
  guild: GuildRow,
  given: Pick<ChannelRow, "name" | "type"> & { categoryId?: Id | null },
): ChannelRow {
  // Neither rights, nor the PRO rule for post channels, nor the category's guild are checked here;
  // the endpoint does that before calling.
  const { name, type, categoryId = null } = given;
  // Counts only channels of the same category, with those outside any category forming a group of
  // their own.
  const position = nextPosition(channelsOf(service, guild, categoryId));
  const values = { guildId: guild.id, name, type, categoryId, position, overrides: [] };
  const channel = channels(service).insert(values);
  tellOfChannel(service, "guild.channel.created", channel);
  syncGuild(service, guild.id, "channel-created");
  return channel;
}

/** All, or those of one category; null stands for none. */
export function channelsOf(
  service: Service,
  guild: GuildRow,
  categoryId?: Id | null,
): ChannelRow[] {
  return channels(service)
    .where("guildId", guild.id)
    .filter((channel) => categoryId === undefined || channel.categoryId === categoryId)
    .toSorted(byPosition);
}

export function visibleChannels(
  service: Service,
  guild: GuildRow,
  member: MemberRow,
): ChannelRow[] {
  // Rights are worked out channel by channel, because each has its own overrides. The order by
  // position is kept.
  return channelsOf(service, guild).filter((channel) =>
    channelRights(service, channel)(member).has("channel.view"),
  );
}

export function channelEndpoints({ signedIn }: Api): void {
  signedIn.get("/channels/:guildId", (call) => {
    const { guild, member } = enterGuild(call, call.id("guildId"));
    const visible = visibleChannels(call.service, guild, member);
    return visible.map((channel) => channelRecord(call.service, channel));
  });
  signedIn.post(
    "/channels/:guildId/create",
    { name: aName(), type: aType, categoryId: anId.nullish() },
    (call) => {
      const { guild } = enterGuild(call, call.id("guildId"), "channel.create");
      const { name, type, categoryId = null } = call.body;
      // Runs before anything is inserted, so a category of another guild leaves no channel behind.
      requireCategory(call.service, guild.id, categoryId);
      if (type === "post" && !isProGuild(call.service, guild)) {
        throw refuse.conflict("Каналы обсуждений доступны только PRO серверам.");
      }
      return channelRecord(
        call.service,
        createChannel(call.service, guild, { name, type, categoryId }),
      );
    },
  );
  signedIn.patch("/channels/:id/move", { categoryId: anId.nullish() }, (call) => {
    const { guild, channel } = enterChannel(call, call.id("id"), "channel.manage");
    // Leaving categoryId out means the same as null: the channel moves out of its category.
    const { categoryId = null } = call.body;
    requireCategory(call.service, guild.id, categoryId);
    moveChannel(call.service, guild, channel, categoryId);
    return channelRecord(call.service, channel);
  });
  signedIn.patch("/channels/:guildId/reorder", { items: positions }, (call) => {
    const { guild } = enterGuild(call, call.id("guildId"), "channel.manage");
    const { items } = call.body;
    // Takes the channels of all categories at once, so one request can order several of them.
    reposition(channelsOf(call.service, guild), items);
    const payload = { guildId: guild.id, items };
    tellMembers(call.service, guild.id, "guild.channels.reordered", payload);
    syncGuild(call.service, guild.id, "channels-reordered");
  });
  signedIn.delete("/channels/:id", (call) => {
    const { guild, channel } = enterChannel(call, call.id("id"), "channel.delete");
    removeChannel(call.service, guild, channel);
  });
}

function requireCategory(service: Service, guildId: Id, categoryId: Id | null): void {
  // Null passes, as it means no category. A category of another guild is answered just like one
  // that doesn't exist: with an unknown id the optional chain gives undefined, which equals no
  // guild's id.
  if (categoryId && categories(service).get(categoryId)?.guildId !== guildId) {
    throw refuse.unknown();
  }
}

function moveChannel(
  service: Service,
  guild: GuildRow,
  channel: ChannelRow,
  categoryId: Id | null,
): void {
  // Without this, a move to where the channel already is would count it among its own siblings and
  // push it to the end.
  if (channel.categoryId === categoryId) return;
  // Has to come before categoryId is set, so that the channel isn't yet among those the next
  // position is counted from.
  channel.position = nextPosition(channelsOf(service, guild, categoryId));
  channel.categoryId = categoryId;
  tellOfChannel(service, "guild.channel.moved", channel);
  // The new category allows and denies other things.
  rightsChanged(service, guild.id, "channel-moved");
}

function removeChannel(service: Service, guild: GuildRow, channel: ChannelRow): void {
  // Refused before anything is touched, so the channel stays whole until the guild names another
  // for its notices.
  if (channel.id === guild.systemChannelId) {
    throw refuse.conflict("Системный канал нельзя удалить без замены.");
  }
  // Whoever is talking in the channel is put out first, with the reason, before the row goes.
  expelFromVoice(service, guild.id, "Канал удалён.", (room) => room.id === channel.id);
  channels(service).delete(channel.id);
  // Messages and read marks are kept apart from the channel's row, so each has to be cleared by
  // itself.
  removeMessages(service, (message) => message.channelId === channel.id);
  forgetReads(service, roomOf(channel.id));
  const payload = { guildId: guild.id, channelId: channel.id };
  tellMembers(service, guild.id, "guild.channel.deleted", payload);
  syncGuild(service, guild.id, "channel-deleted");
  if (channel.id === guild.mainChannelId) {
    // Read after the deletion, so the channel just removed can't be chosen as its own successor.
    const texts = channelsOf(service, guild).filter((other) => other.type === "text");
    // Nobody can write in the system channel, so it comes last.
    const heir = texts.find((other) => other.id !== guild.systemChannelId) ?? texts[0];
    // With the system channel and one other text channel left, the other is chosen; with the
    // system channel alone, that one. Null means that no text channel is left.
    guild.mainChannelId = heir?.id ?? null;
    tellGuildUpdated(service, guild);
  }
}
