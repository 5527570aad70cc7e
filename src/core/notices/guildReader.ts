import { getChannelsByGuild } from "../api/channels";
import { getMyGuilds } from "../api/guilds";
import { listOf } from "../recordFields";
import type { Channel, Id } from "../records";
import type { GuildChanges } from "./guildChanges";
import { NO_GUILDS, withChannels, withGuilds } from "./knownGuilds";
import type { KnownGuilds } from "./knownGuilds";

export interface GuildReader {
  known: () => KnownGuilds;
  /** Resolves to whether all is known by now. What a failing service didn't tell is read with whatever is read next. */
  read: (changes: Pick<GuildChanges, "list" | "channelsOf">) => Promise<boolean>;
}

/** Reads of the user's guilds only what has changed. What a failed request would have told stays as it was. */
export function createGuildReader(): GuildReader {
  let known = NO_GUILDS;

  // Several readings may run at once. An answer that is older than what is known is dropped.
  let begun = 0;
  let listFrom = 0;
  let isListMissing = true;
  /** A guild without one is read with whatever is read next. */
  const channelsFrom = new Map<Id, number>();

  async function readList(turn: number): Promise<void> {
    try {
      const guilds = listOf(await getMyGuilds({ force: true }));
      if (turn < listFrom) return;
      listFrom = turn;
      isListMissing = false;
      known = withGuilds(known, guilds);
      for (const id of channelsFrom.keys()) if (!known.guilds.has(id)) channelsFrom.delete(id);
    } catch {
      isListMissing = true;
    }
  }

  async function readChannels(guildIds: readonly Id[], turn: number): Promise<void> {
    const channelsOf = new Map<Id, Channel[]>();
    await Promise.all(
      guildIds.map(async (id) => {
        try {
          const channels = listOf(await getChannelsByGuild(id, { force: true }));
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
    async read({ list, channelsOf }) {
      begun += 1;
      const turn = begun;
      if (list || isListMissing) await readList(turn);
      const isDue = (id: Id) =>
        channelsOf === "all" || channelsOf?.has(id) || !channelsFrom.has(id);
      await readChannels([...known.guilds.keys()].filter(isDue), turn);
      return !isListMissing && [...known.guilds.keys()].every((id) => channelsFrom.has(id));
    },
  };
}
