import { getChannelsByGuild } from "../api/channels";
import { getMyGuilds } from "../api/guilds";
import { listOf } from "../recordFields";
import type { Channel, Id } from "../records";
import type { GuildChanges } from "./guildChanges";
import { NO_GUILDS, withChannels, withGuilds } from "./knownGuilds";
import type { KnownGuilds } from "./knownGuilds";

export interface GuildReader {
  known: () => KnownGuilds;
  /** `force` asks past the short caches. Resolves to whether the list of guilds is there. */
  read: (changes: Pick<GuildChanges, "list" | "channelsOf">, force: boolean) => Promise<boolean>;
}

/** Reads of the user's guilds only what has changed. What a failed request would have told stays as it was. */
export function createGuildReader(): GuildReader {
  let known = NO_GUILDS;

  // Several readings may run at once. An answer that is older than what is known is dropped.
  let begun = 0;
  let listFrom = 0;
  /** A guild without one is read with whatever is read next. */
  const channelsFrom = new Map<Id, number>();

  async function readList(turn: number, force: boolean): Promise<boolean> {
    try {
      const guilds = listOf(await getMyGuilds({ force }));
      if (turn < listFrom) return true;
      listFrom = turn;
      known = withGuilds(known, guilds);
      for (const id of channelsFrom.keys()) if (!known.guilds.has(id)) channelsFrom.delete(id);
      return true;
    } catch {
      return false;
    }
  }

  async function readChannels(guildIds: readonly Id[], turn: number, force: boolean) {
    const channelsOf = new Map<Id, Channel[]>();
    await Promise.all(
      guildIds.map(async (id) => {
        try {
          const channels = listOf(await getChannelsByGuild(id, { force }));
          if (turn < (channelsFrom.get(id) ?? 0)) return;
          channelsFrom.set(id, turn);
          channelsOf.set(id, channels);
        } catch {
          channelsFrom.delete(id);
        }
      }),
    );
    if (channelsOf.size > 0) known = withChannels(known, channelsOf);
  }

  return {
    known: () => known,
    async read({ list, channelsOf }, force) {
      begun += 1;
      const turn = begun;
      const hasList = !list || (await readList(turn, force));
      const isDue = (id: Id) =>
        channelsOf === "all" || channelsOf?.has(id) || !channelsFrom.has(id);
      await readChannels([...known.guilds.keys()].filter(isDue), turn, force);
      return hasList;
    },
  };
}
