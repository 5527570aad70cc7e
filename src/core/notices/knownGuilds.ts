import { getChannelsByGuild } from "../api/channels";
import { getGuildMembers } from "../api/guildMembers";
import { getMyGuilds } from "../api/guilds";
import { guildImageOf, listOf, ownerIdOf, toId, toIds, userOf } from "../recordFields";
import type { Channel, Guild, GuildMember, Id, Path, UserSummary } from "../records";

/** What the notices need to know about a guild of the user. */
export interface KnownGuild {
  id: Id;
  name: string;
  image: Path | null;
  ownerId: Id | null;
  channels: readonly Channel[];
  /** By user id. */
  members: ReadonlyMap<Id, UserSummary>;
  /** The roles of the signed-in user. */
  ownRoleIds: ReadonlySet<Id>;
}

export interface KnownChannel {
  name: string;
  guild: KnownGuild;
}

export interface KnownGuilds {
  guilds: ReadonlyMap<Id, KnownGuild>;
  channels: ReadonlyMap<Id, KnownChannel>;
}

export const NO_GUILDS: KnownGuilds = { guilds: new Map(), channels: new Map() };

/** The service's replies about a guild; null for one that failed. */
export interface GuildReplies {
  guild: Guild;
  channels: readonly Channel[] | null;
  members: readonly GuildMember[] | null;
}

/**
 * Fails only when the list of guilds does. `force` asks past the short caches, and a guild's members are
 * read again when they may have changed since the last time.
 */
export async function requestGuilds(
  force: boolean,
  changedAt: (guildId: Id) => number,
): Promise<GuildReplies[]> {
  const guilds = listOf(await getMyGuilds({ force }));
  return Promise.all(
    guilds.map(async (guild) => {
      const [channels, members] = await Promise.all([
        unlessFailed(getChannelsByGuild(guild.id, { force })),
        unlessFailed(getGuildMembers(guild.id, changedAt(guild.id))),
      ]);
      return { guild, channels, members };
    }),
  );
}

async function unlessFailed<T>(request: Promise<T[]>): Promise<T[] | null> {
  try {
    return listOf(await request);
  } catch {
    // What is known of the guild stays.
    return null;
  }
}

/** Where a request has failed, the data from before is kept. */
export function describeGuilds(
  replies: readonly GuildReplies[],
  userId: Id,
  before: KnownGuilds,
): KnownGuilds {
  const guilds = new Map<Id, KnownGuild>();
  const channels = new Map<Id, KnownChannel>();
  for (const reply of replies) {
    const id = toId(reply.guild.id);
    if (id === null) continue;
    const guild = describeGuild(id, reply, userId, before.guilds.get(id));
    guilds.set(id, guild);
    for (const channel of guild.channels) {
      const channelId = toId(channel.id);
      if (channelId !== null) channels.set(channelId, { name: channel.name || "канал", guild });
    }
  }
  return { guilds, channels };
}

function describeGuild(
  id: Id,
  { guild, channels, members }: GuildReplies,
  userId: Id,
  earlier: KnownGuild | undefined,
): KnownGuild {
  return {
    id,
    name: guild.name || "Сервер",
    image: guildImageOf(guild),
    ownerId: ownerIdOf(guild),
    channels: channels ?? earlier?.channels ?? [],
    ...(members
      ? describeMembers(members, userId)
      : {
          members: earlier?.members ?? new Map(),
          ownRoleIds: earlier?.ownRoleIds ?? new Set(),
        }),
  };
}

function describeMembers(
  list: readonly GuildMember[],
  userId: Id,
): Pick<KnownGuild, "members" | "ownRoleIds"> {
  const members = new Map<Id, UserSummary>();
  let ownRoleIds: ReadonlySet<Id> = new Set();
  for (const member of list) {
    const user = userOf(member);
    const id = toId(user.id);
    if (id === null) continue;
    members.set(id, user);
    if (id === userId) ownRoleIds = new Set(toIds(member.roles));
  }
  return { members, ownRoleIds };
}

/** The channels whose messages are heard in rooms of their own: all but the voice channels. */
export function writtenChannelIds({ guilds }: KnownGuilds): Id[] {
  return toIds(
    [...guilds.values()].flatMap(({ channels }) => channels.filter(({ type }) => type !== "voice")),
  );
}
