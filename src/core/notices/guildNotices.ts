import { listenTo } from "../gateway/listenTo";
import { toId } from "../recordFields";
import { followChannelCounts } from "./channelCounts";
import { followChannelMessages } from "./channelNotices";
import { joinChannelRooms } from "./channelRooms";
import { bothChanges, changesOf, NOTHING_CHANGED } from "./guildChanges";
import type { GuildChanges, GuildSync } from "./guildChanges";
import type { GuildInviteNotices } from "./guildInviteNotices";
import { createGuildReader } from "./guildReader";
import { writtenChannelIds } from "./knownGuilds";
import { welcomeNewcomer } from "./newcomers";
import { createOwnRoles } from "./ownRoles";
import type { NoticeDependencies } from "./raiseNotice";

/** Changes come in bursts. What they change is read when none has come for this long. */
const QUIET_MS = 400;

export interface GuildNotices {
  /**
   * Reads the user's guilds and what is unread in them, `force`d also what is known already. Resolves to
   * whether the service has answered.
   */
  load: (options?: { force?: boolean }) => Promise<boolean>;
  end: () => void;
}

/** Notices about the user's guilds: messages in channels, new members and new invitations. */
export function followGuilds(
  dependencies: NoticeDependencies,
  { syncGuildInvites }: Pick<GuildInviteNotices, "syncGuildInvites">,
): GuildNotices {
  const userId = dependencies.session.getState().user?.id ?? 0;
  const rooms = joinChannelRooms(dependencies.gateway);
  const reader = createGuildReader();
  const counts = followChannelCounts(dependencies, reader.known);
  const ownRoles = createOwnRoles(userId);
  let ended = false;

  async function read(changes: Pick<GuildChanges, "list" | "channelsOf">, force: boolean) {
    const hasGuilds = await reader.read(changes, force);
    if (ended) return true;
    rooms.follow(writtenChannelIds(reader.known()));
    const hasCounts = await counts.read();
    return hasGuilds && hasCounts;
  }

  let quiet: ReturnType<typeof setTimeout> | undefined;
  let waiting = NOTHING_CHANGED;

  function onSync(event: GuildSync | undefined): void {
    const changes = changesOf(event, userId);
    if (changes === NOTHING_CHANGED) return;
    // With other roles one sees other channels.
    if (changes.channelsOf) ownRoles.forget(toId(event?.guildId));
    waiting = bothChanges(waiting, changes);
    clearTimeout(quiet);
    quiet = setTimeout(() => void catchUp(), QUIET_MS);
  }

  async function catchUp(): Promise<void> {
    const { list, channelsOf, invites, newcomer } = waiting;
    const heardAt = Date.now() - QUIET_MS;
    waiting = NOTHING_CHANGED;
    // The cached lists lack a channel that has just been created.
    if (list || channelsOf) await read({ list, channelsOf }, true);
    if (!ended && invites) await syncGuildInvites({ showToast: true });
    const guild = reader.known().guilds.get(newcomer?.guildId ?? 0);
    if (ended || !newcomer || guild?.ownerId !== userId) return;
    await welcomeNewcomer(dependencies, guild, newcomer.userId, heardAt);
  }

  const ends = [
    listenTo(dependencies.gateway, { "guilds.sync": onSync, "guild.sync": onSync }),
    followChannelMessages(dependencies, reader.known, ownRoles),
    counts.end,
    rooms.end,
  ];
  return {
    load({ force = false } = {}) {
      // Nobody tells what has happened meanwhile.
      if (force) ownRoles.forget(null);
      return read({ list: true, channelsOf: "all" }, force);
    },
    end() {
      ended = true;
      clearTimeout(quiet);
      for (const end of ends) end();
    },
  };
}
