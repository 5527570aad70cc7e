import { getChannelUnreadCounts } from "../api/channelMessages";
import { listenTo } from "../gateway/listenTo";
import { shownName } from "../people/shownName";
import { formatDisplayName } from "../people/userTag";
import { listOf, reasonsOf, toId, unreadCountOf, userImageOf } from "../recordFields";
import type { Id } from "../records";
import { followChannelMessages } from "./channelNotices";
import { joinChannelRooms } from "./channelRooms";
import type { GuildInviteNotices } from "./guildInviteNotices";
import { describeGuilds, NO_GUILDS, requestGuilds, writtenChannelIds } from "./knownGuilds";
import type { KnownGuilds } from "./knownGuilds";
import { storeCounters } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";

/** Changes come in bursts. The reload waits until none has come for this long. */
const QUIET_MS = 400;
/**
 * The event of a new message may arrive after unread counts that already include it, and the message would
 * be counted twice. When the counts change within this time after a reload, they are read once more.
 */
const OVERLAP_MS = 1000;

interface GuildSync {
  guildId?: Id | null;
  userId?: Id | null;
  reason?: string | null;
  reasons?: string[] | null;
}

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
  let known = NO_GUILDS;
  let ended = false;

  // Several loads may run at once. The result of an older one is dropped when a newer one has ended first.
  let begun = 0;
  let latest = 0;
  let overlap: ReturnType<typeof setTimeout> | undefined;

  /** When a guild, or any of them, may last have got or lost people. */
  const changedAt = new Map<Id, number>();
  let allChangedAt = 0;
  const lastChangeOf = (guildId: Id): number => Math.max(allChangedAt, changedAt.get(guildId) ?? 0);

  async function load(force: boolean): Promise<boolean> {
    begun += 1;
    const turn = begun;
    const isOver = () => ended || turn < latest;
    let hasGuilds = true;
    try {
      const replies = await requestGuilds(force, lastChangeOf);
      if (isOver()) return true;
      latest = turn;
      known = describeGuilds(replies, userId, known);
      rooms.follow(writtenChannelIds(known));
    } catch {
      // Keeps the known guilds and their rooms. The next change of the guilds asks again.
      hasGuilds = false;
    }
    const hasCounters = await readCounters(isOver);
    if (isOver()) return true;
    clearTimeout(overlap);
    const { channelCounters } = dependencies.notices.getState();
    overlap = setTimeout(() => {
      const isSettled = dependencies.notices.getState().channelCounters === channelCounters;
      if (!isSettled) void readCounters(isOver);
    }, OVERLAP_MS);
    return hasGuilds && hasCounters;
  }

  async function readCounters(isOver: () => boolean): Promise<boolean> {
    try {
      const rows = listOf(await getChannelUnreadCounts());
      if (isOver()) return true;
      const { channels } = known;
      const own = rows.filter(
        (row) => channels.size === 0 || channels.has(toId(row.channelId) ?? 0),
      );
      const channelCounters = unreadCounters(own.map((row) => [row.channelId, unreadCountOf(row)]));
      storeCounters(dependencies, { channelCounters });
      return true;
    } catch {
      // The badges stay as they are.
      return false;
    }
  }

  let quiet: ReturnType<typeof setTimeout> | undefined;
  let lastSync: GuildSync | undefined;
  let hasNewInvite = false;

  function onSync(event: GuildSync | undefined): void {
    const reasons = reasonsOf(event);
    // Sent whenever somebody enters or leaves a voice room, which changes nothing here.
    if (reasons.length > 0 && reasons.every((reason) => reason === "voice")) return;
    const guildId = toId(event?.guildId);
    if (guildId === null) allChangedAt = Date.now();
    else changedAt.set(guildId, Date.now());
    lastSync = event;
    hasNewInvite ||= reasons.includes("invite-created");
    clearTimeout(quiet);
    quiet = setTimeout(() => void reload(), QUIET_MS);
  }

  async function reload(): Promise<void> {
    const sync = lastSync;
    const showToast = hasNewInvite;
    const before = known;
    lastSync = undefined;
    hasNewInvite = false;
    // The cached lists lack a channel that has just been created.
    await load(true);
    if (ended) return;
    await syncGuildInvites({ showToast });
    if (!ended && sync) welcomeMember(dependencies, sync, before, known);
  }

  const ends = [
    listenTo(dependencies.gateway, { "guilds.sync": onSync, "guild.sync": onSync }),
    followChannelMessages(dependencies, () => known),
    rooms.end,
  ];
  return {
    load({ force = false } = {}) {
      // Nobody tells what has happened meanwhile.
      if (force) allChangedAt = Date.now();
      return load(force);
    },
    end() {
      ended = true;
      clearTimeout(quiet);
      clearTimeout(overlap);
      for (const end of ends) end();
    },
  };
}

/** Tells the owner of a guild who has joined it. */
function welcomeMember(
  { session, notices }: NoticeDependencies,
  sync: GuildSync,
  before: KnownGuilds,
  now: KnownGuilds,
): void {
  const ownId = session.getState().user?.id;
  const joinedId = toId(sync.userId);
  const guildId = toId(sync.guildId) ?? 0;
  const guild = now.guilds.get(guildId);
  if (!reasonsOf(sync).includes("member-added") || joinedId === null || joinedId === ownId) return;
  if (!guild || guild.ownerId !== ownId) return;
  const countBefore = before.guilds.get(guildId)?.members.size ?? 0;
  if (countBefore > 0 && guild.members.size <= countBefore) return;

  const member = guild.members.get(joinedId);
  notices.getState().pushSystemNotification({
    title: "Новый участник на сервере",
    text: `${member ? formatDisplayName(member) : "Новый участник"} присоединился к «${shownName(guild.name)}».`,
    actionPath: `/guilds/${guild.id}`,
    collapseKey: `guild-member:${guild.id}`,
    avatar: guild.image ?? (member && userImageOf(member)),
    label: guild.name,
    category: "guild-member",
  });
}
