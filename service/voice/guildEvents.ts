/*
 * Adds two gateway events for guild voice rooms: one gives the caller his present rights, the
 * other asks a member's client to change channels. A move is checked for the mover's right and
 * rank before moveMember runs. moveMember changes no room itself; it checks the target and sends
 * "moved" to the member's session.
 */
import type { Id } from "../../src/core/records";
import { enterChannel, memberOf, requireAbove } from "../guilds/access";
import { rankOf } from "../guilds/permissions";
import type { Gateway } from "../kernel/gateway";
import { anId } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { GuildRooms } from "./guildRooms";

/** What guild rooms know and calls don't: rights that change, and moderators who move people. */
export function declareGuildEvents(gateway: Gateway, rooms: GuildRooms): void {
  gateway.on("voice.refreshPermissions", { channelId: anId }, (connection, { channelId }) => {
    const session = rooms.sessionOf(connection, channelId);
    if (!session) throw refuse.right(rooms.absent);
    // welcome also notes this standing as the last one told, so a later refresh that finds the
    // same sends nothing.
    return { ...rooms.welcome(rooms.rooms.get(channelId)!, session), channelId };
  });

  const move = { userId: anId, fromChannelId: anId, toChannelId: anId };
  gateway.on("voice.moveMember", move, (connection, { userId, fromChannelId, toChannelId }) => {
    const { service, user } = connection;
    const { guild } = enterChannel(connection, fromChannelId, "voice.move");
    const member = found(memberOf(service, guild.id, userId));
    // Moving oneself skips the comparison of ranks, but enterChannel has asked for voice.move all
    // the same.
    if (userId !== user.id) requireAbove(connection, guild, rankOf(service, guild, member));
    moveMember(rooms, userId, fromChannelId, toChannelId);
  });
}

/** The member's client leaves and joins by itself. */
export function moveMember(rooms: GuildRooms, userId: Id, fromId: Id, toId: Id): void {
  const room = rooms.rooms.get(fromId);
  const session = room?.sessionOf(userId);
  if (!room || !session) throw refuse.unknown("Участник не в этом канале.");
  // Checked for the person moved, not for the mover: his right to connect and the places left for
  // him count.
  const target = rooms.requirePlace(toId, userId);
  if (toId === fromId || target.guildId !== rooms.guildOf(room)) throw refuse.unknown();
  room.tell(session, "moved", {
    targetChannelId: target.id,
    targetChannelName: target.name,
    guildId: target.guildId,
    voiceSessionId: session.id,
  });
}
