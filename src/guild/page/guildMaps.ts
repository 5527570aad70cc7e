import { rolesHeldBy } from "../../core/guilds/roleRank";
import { formatDisplayName } from "../../core/people/userTag";
import { toId, userImageOf } from "../../core/recordFields";
import type { Channel, GuildMember, Id, Path, Role } from "../../core/records";
import { buildMentionRegex } from "../text/mentions";
import type { GuildState } from "./guildState";
import { sortRolesByPosition } from "./roleOrder";

/** How a member is written in messages and in the typing line. */
interface MemberMeta {
  displayName: string;
  /** Of the most senior role. */
  color: string | null;
  avatar: Path | null;
  /** The most senior first, without the one that everybody has. */
  roles: readonly Role[];
}

interface VoicePlace {
  channelId: Id;
  channelName: string;
  guildId: Id;
  guildName: string | null;
}

/** Lookups over the people and roles of the open guild. */
interface PeopleMaps {
  readonly memberMetaById: ReadonlyMap<Id, MemberMeta>;
  /** By the user's id. */
  readonly memberByUserId: ReadonlyMap<Id, GuildMember>;
  readonly roleById: ReadonlyMap<Id, Role>;
  /** By the name in lower case; of two with one name the later counts, here and below. */
  readonly roleByName: ReadonlyMap<string, Role>;
  readonly memberByName: ReadonlyMap<string, GuildMember>;
  readonly mentionRegex: RegExp;
}

export interface GuildMaps extends PeopleMaps {
  readonly voiceChannelByUserId: ReadonlyMap<Id, VoicePlace>;
}

export function peopleMaps({ members, roles }: Pick<GuildState, "members" | "roles">): PeopleMaps {
  const people = members.flatMap((member) => {
    const userId = toId(member.user?.id);
    return userId === null ? [] : [[userId, member] as const];
  });
  const roleById = new Map(roles.map((role) => [role.id, role]));
  return {
    memberMetaById: new Map(people.map(([id, member]) => [id, metaOf(member, roleById)])),
    memberByUserId: new Map(people),
    roleById,
    roleByName: new Map(roles.map((role) => [role.name.toLowerCase(), role])),
    memberByName: new Map(
      people.map(([, member]) => [(member.user.username ?? "").toLowerCase(), member]),
    ),
    mentionRegex: buildMentionRegex(roles, members),
  };
}

function metaOf({ user, roles }: GuildMember, roleById: ReadonlyMap<Id, Role>): MemberMeta {
  const held = sortRolesByPosition(rolesHeldBy({ roles }, roleById));
  return {
    displayName: formatDisplayName(user),
    color: held[0]?.color ?? null,
    avatar: userImageOf(user),
    roles: held,
  };
}

export interface VoiceFacts extends Pick<GuildState, "guild" | "channels" | "voiceUsersByChannel"> {
  /** The channel that the user's room is for, and whether he is in it. */
  voiceChannel: Channel | null;
  isInRoom: boolean;
  userId: Id | null;
}

/** Where each member sits now. Of himself the user knows better than the service's last word. */
export function voicePlaces(facts: VoiceFacts): ReadonlyMap<Id, VoicePlace> {
  const { guild, channels, voiceUsersByChannel, userId } = facts;
  const places = new Map<Id, VoicePlace>();
  if (!guild) return places;
  for (const [channelId, occupants] of voiceUsersByChannel) {
    const channel = channels.find(({ id, type }) => id === channelId && type === "voice");
    if (!channel) continue;
    const place = {
      channelId,
      channelName: channel.name || "канал",
      guildId: guild.id,
      guildName: guild.name || null,
    };
    for (const occupant of occupants) places.set(occupant.userId, place);
  }
  if (facts.voiceChannel && !facts.isInRoom && userId !== null) places.delete(userId);
  return places;
}
