import { pageClock } from "../clock";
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
import { tellOfNewMember } from "./memberNotices";
import { createOwnRoles } from "./ownRoles";
import type { NoticeDependencies } from "./raiseNotice";
import { RETRY_MS } from "./unreadReading";

/** Changes come in bursts. What they change is read when none has come for this long. */
const QUIET_MS = 400;

export interface GuildNotices {
  /** Reads all channels: for "Прочитать все". */
  putAside: () => void;
  end: () => void;
}

/** Notices about the user's guilds: messages in channels, new members and new invitations. */
export function followGuilds(
  dependencies: NoticeDependencies,
  { syncGuildInvites }: Pick<GuildInviteNotices, "syncGuildInvites">,
): GuildNotices {
  const { gateway, userId } = dependencies;
  const rooms = joinChannelRooms(gateway);
  const reader = createGuildReader();
  const counts = followChannelCounts(dependencies);
  const ownRoles = createOwnRoles(userId);
  let ended = false;
  let cancelRetry = (): void => {};

  async function read(changes: Pick<GuildChanges, "list" | "channelsOf">): Promise<void> {
    // The numbers need none of the lists, which take their time where there are many guilds.
    void counts.read();
    const isWhole = await reader.read(changes);
    if (ended) return;
    cancelRetry();
    if (!isWhole) cancelRetry = pageClock.after(RETRY_MS, () => void read(NOTHING_CHANGED));
    rooms.follow(writtenChannelIds(reader.known()));
  }

  /** Nobody tells what happens without a line, so the guilds are read once it stands. */
  function readAll(): void {
    ownRoles.forget(null);
    void read({ list: true, channelsOf: "all" });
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
    if (list || channelsOf) await read({ list, channelsOf });
    if (!ended && invites) await syncGuildInvites({ showToast: true });
    const guild = reader.known().guilds.get(newcomer?.guildId ?? 0);
    if (ended || !newcomer || guild?.ownerId !== userId) return;
    await tellOfNewMember(dependencies, guild, newcomer.userId, heardAt);
  }

  const ends = [
    listenTo(gateway, { "guilds.sync": onSync, "guild.sync": onSync, connect: readAll }),
    followChannelMessages(dependencies, reader.known, ownRoles),
    counts.end,
    rooms.end,
  ];
  void counts.read();
  return {
    putAside: counts.putAside,
    end() {
      ended = true;
      clearTimeout(quiet);
      cancelRetry();
      for (const end of ends) end();
    },
  };
}
