import { guildImageOf, ownerIdOf, toId, toIds } from "../recordFields";
import type { Channel, Guild, Id, Path } from "../records";

/** What the notices need to know about a guild of the user. */
export interface KnownGuild {
  id: Id;
  name: string;
  image: Path | null;
  ownerId: Id | null;
  channels: readonly Channel[];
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

/** These guilds and no others, with the channels that are known. */
export function withGuilds(known: KnownGuilds, list: readonly Guild[]): KnownGuilds {
  return describe(
    list.flatMap((guild) => {
      const id = toId(guild.id);
      if (id === null) return [];
      return {
        id,
        name: guild.name || "Сервер",
        image: guildImageOf(guild),
        ownerId: ownerIdOf(guild),
        channels: known.guilds.get(id)?.channels ?? [],
      };
    }),
  );
}

export function withChannels(
  known: KnownGuilds,
  channelsOf: ReadonlyMap<Id, readonly Channel[]>,
): KnownGuilds {
  return describe(
    [...known.guilds.values()].map((guild) => ({
      ...guild,
      channels: channelsOf.get(guild.id) ?? guild.channels,
    })),
  );
}

function describe(list: readonly KnownGuild[]): KnownGuilds {
  const channels = new Map<Id, KnownChannel>();
  for (const guild of list) {
    for (const channel of guild.channels) {
      const channelId = toId(channel.id);
      if (channelId !== null) channels.set(channelId, { name: channel.name || "канал", guild });
    }
  }
  return { guilds: new Map(list.map((guild) => [guild.id, guild])), channels };
}

/** The channels whose messages are heard in rooms of their own: all but the voice channels. */
export function writtenChannelIds({ guilds }: KnownGuilds): Id[] {
  return toIds(
    [...guilds.values()].flatMap(({ channels }) => channels.filter(({ type }) => type !== "voice")),
  );
}
