import type { Channel, Id } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { channelRights } from "./permissions";
import { categories, channels, members, type CategoryRow, type ChannelRow } from "./rows";

/** "guild.sync" to every member: something in the guild has changed. */
export function syncGuild(service: Service, guildId: Id, reason: string, userId?: Id): void {
  tellMembers(service, guildId, "guild.sync", { guildId, reason, userId });
}

/** To users whose own list of guilds or invitations has changed. */
export function syncGuildLists(
  service: Service,
  userIds: Iterable<Id>,
  guildId: Id,
  reason: string,
): void {
  service.gateway.toUsers(userIds, "guilds.sync", { guildId, reason });
}

export function tellMembers(service: Service, guildId: Id, event: string, payload: unknown): void {
  service.gateway.toUsers(memberIds(service, guildId), event, payload);
}

/** A "guild.channel" event: who may not see the channel only learns that it is none of his. */
export function tellOfChannel(service: Service, event: string, channel: ChannelRow): void {
  const { guildId, id } = channel;
  const { readers, others } = connectedMembers(service, channel);
  service.gateway.toUsers(readers, event, { guildId, channel: channelRecord(service, channel) });
  service.gateway.toUsers(others, event, { guildId, channel: { id, canView: false } });
}

/** To all who see the channel, in its room or not. */
export function tellReaders(
  service: Service,
  channel: ChannelRow,
  event: string,
  payload: unknown,
  but?: Id,
): void {
  const { readers } = connectedMembers(service, channel);
  service.gateway.toUsers(
    readers.filter((userId) => userId !== but),
    event,
    payload,
  );
}

/** After rights have changed: who may no longer read a channel stops hearing its room. */
export function clearRooms(service: Service, guildId: Id): void {
  for (const channel of channels(service).where("guildId", guildId)) {
    for (const userId of connectedMembers(service, channel).others) {
      service.gateway.leaveRoom(userId, roomOf(channel.id));
    }
  }
}

export function roomOf(channelId: Id): string {
  return `channel:${channelId}`;
}

export function channelRecord(service: Service, channel: ChannelRow): Channel {
  const { id, guildId, name, type, position, categoryId } = channel;
  const category = categoryId ? categories(service).get(categoryId) : undefined;
  return { id, guildId, name, type, position, category: category && categoryRecord(category) };
}

export function categoryRecord({ id, name, position }: CategoryRow) {
  return { id, name, position };
}

export function memberIds(service: Service, guildId: Id): Id[] {
  return members(service)
    .where("guildId", guildId)
    .map((member) => member.userId);
}

function connectedMembers(service: Service, channel: ChannelRow): { readers: Id[]; others: Id[] } {
  const connected = service.gateway.connectedUserIds();
  const listening = members(service)
    .where("guildId", channel.guildId)
    .filter((member) => connected.has(member.userId));
  const readers: Id[] = [];
  const others: Id[] = [];
  if (listening.length) {
    const rightsOf = channelRights(service, channel);
    for (const member of listening) {
      (rightsOf(member).has("channel.view") ? readers : others).push(member.userId);
    }
  }
  return { readers, others };
}
