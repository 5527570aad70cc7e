import type { Id } from "../../src/core/records";
import { inMemory, type Service } from "../kernel/service";
import { memberIds, syncGuildLists, tellReaders } from "./announce";
import { channels, type ChannelRow } from "./rows";

export interface VoiceUser {
  userId: Id;
  muted: boolean;
  deafened: boolean;
  outputMuted: boolean;
}

/** What the rest of the service asks of the place where the rooms run. */
export interface VoiceHost {
  /** Tells the user with "voice.kicked" and ends the session. */
  expel(channelId: Id, userId: Id, reason: string): void;
  /** Rights or mutes of somebody in the room may have changed. */
  refresh(channelId: Id, userId: Id): void;
}

interface Registry {
  host: VoiceHost | null;
  rooms: Map<Id, VoiceUser[]>;
  /** Guilds told within the last two seconds, and whether something happened since. */
  told: Map<Id, boolean>;
}

const TOLD_AGAIN_AFTER_MS = 2000;
const registryOf = inMemory((): Registry => ({ host: null, rooms: new Map(), told: new Map() }));

export function hostVoice(service: Service, host: VoiceHost): void {
  registryOf(service).host = host;
}

function voiceUsersIn(service: Service, channelId: Id): VoiceUser[] {
  return registryOf(service).rooms.get(channelId) ?? [];
}

/** Everybody in a room, after each change there. All who see the channel are told. */
export function setVoiceUsers(service: Service, channelId: Id, users: VoiceUser[]): void {
  const { rooms } = registryOf(service);
  const before = idsOf(rooms.get(channelId) ?? []);
  if (users.length) rooms.set(channelId, users);
  else rooms.delete(channelId);

  const channel = channels(service).get(channelId);
  if (!channel) return;
  const { guildId } = channel;
  const userIds = idsOf(users);
  tellReaders(service, channel, "voice.channel.users", { guildId, channelId, users });
  tellReaders(service, channel, "voice.users", { channelId, userIds });
  const isSame = before.length === userIds.length && before.every((id) => userIds.includes(id));
  if (!isSame) tellOfVoice(service, guildId);
}

/** The channels of a guild that have people in them. */
export function voiceRoomsOf(service: Service, guildId: Id): [ChannelRow, VoiceUser[]][] {
  return [...registryOf(service).rooms].flatMap(([channelId, users]) => {
    const channel = channels(service).get(channelId);
    return channel?.guildId === guildId ? [[channel, users]] : [];
  });
}

export function expelFromVoice(
  service: Service,
  guildId: Id,
  reason: string,
  isMeant: (channel: ChannelRow, userId: Id) => boolean,
): void {
  const { host } = registryOf(service);
  for (const [channel, users] of voiceRoomsOf(service, guildId)) {
    const expelled = idsOf(users).filter((userId) => isMeant(channel, userId));
    for (const userId of expelled) host?.expel(channel.id, userId, reason);
    const left = voiceUsersIn(service, channel.id).filter((u) => !expelled.includes(u.userId));
    if (left.length < voiceUsersIn(service, channel.id).length) {
      setVoiceUsers(service, channel.id, left);
    }
  }
}

/** After a change of rights: of everybody in the guild's rooms, or of one. */
export function refreshVoiceRights(service: Service, guildId: Id, only?: Id): void {
  const { host } = registryOf(service);
  for (const [channel, users] of voiceRoomsOf(service, guildId)) {
    for (const { userId } of users) {
      if (only === undefined || only === userId) host?.refresh(channel.id, userId);
    }
  }
}

/** Lists elsewhere show who talks; they hear of it at once, then at most every two seconds. */
function tellOfVoice(service: Service, guildId: Id): void {
  const { told } = registryOf(service);
  if (told.has(guildId)) return void told.set(guildId, true);
  told.set(guildId, false);
  syncGuildLists(service, memberIds(service, guildId), guildId, "voice");
  service.after(TOLD_AGAIN_AFTER_MS, () => {
    const again = told.get(guildId);
    told.delete(guildId);
    if (again) tellOfVoice(service, guildId);
  });
  return undefined;
}

function idsOf(users: VoiceUser[]): Id[] {
  return users.map((user) => user.userId);
}
