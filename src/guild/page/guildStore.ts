/*
 * Holds the open guild in one zustand store and keeps it in step with the service. Opening a guild
 * ends the visit before, empties the store, loads the structure in one go and then reads roles,
 * voice users and members apart from it. Answers are checked against the visit, so those of a
 * guild left behind are dropped. The visit, the subscription and the load flags live in the
 * closure beside the store. Two watchers at the end keep the open channel's permissions in step
 * with the channel and the guild.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { listChannelCategories } from "../../core/api/categories";
import { getChannelsByGuild, getMyChannelPermissions } from "../../core/api/channels";
import { getGuildById, getGuildMembers, getGuildPermissions } from "../../core/api/guilds";
import { getGuildVoiceUsers } from "../../core/api/guildVoice";
import { refusalMessage, refusalStatus } from "../../core/api/refusal";
import { listPublicRoles } from "../../core/api/roles";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import { listOf, toId } from "../../core/recordFields";
import type { Channel, Guild, Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { channelChanges } from "./channelChanges";
import { followGuildEvents } from "./guildEvents";
import { guildGates } from "./guildGates";
import type { GuildGates } from "./guildGates";
import { dedupeById, isVisibleChannel, withoutRecord, withRecord } from "./guildLists";
import type { GuildState } from "./guildState";
import { beginVisit } from "./guildVisit";
import type { GuildVisit } from "./guildVisit";
import { memberChanges } from "./memberChanges";
import { NOBODY, withVoiceUsers } from "./voiceSeats";

/** Between two tries to open a guild that a failing service doesn't give. */
const RETRY_MS = 5000;

/**
 * Laid over the store on opening and when a guild is shut. `guildId` is left out, so a shut guild
 * is still known by its id and can come back.
 */
const NOTHING_LOADED = {
  guild: null,
  categories: [],
  channels: [],
  roles: [],
  members: [],
  membersState: "loading",
  guildPermissions: new Set(),
  channelPermissions: null,
  activeChannel: null,
  voiceUsersByChannel: NOBODY,
  error: null,
  refusal: null,
} satisfies Partial<GuildState>;

interface GuildDependencies {
  gateway: Gateway;
  connectGateway: () => void;
  /**
   * Asked at each use, so a change of user is seen without a new store.
   */
  userId: () => Id | null;
  /** The channel was deleted, or the user may not see it any more. */
  onChannelGone: (channelId: Id) => void;
  onHistoryCleared: (channelId: Id) => void;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createGuildStore({
  gateway,
  connectGateway,
  userId,
  onChannelGone,
  onHistoryCleared,
  clock = pageClock,
}: GuildDependencies): StoreApi<GuildState> {
  // A new one for each opening, so that even the same guild opened twice keeps its answers apart.
  let visit: GuildVisit | null = null;
  let unfollow = (): void => {};
  let isLoading = false;
  // Ten wishes during one load set this flag ten times and lead to a single further load.
  let isReloadWanted = false;
  /** What the user is leaving, and will not find again. */
  let parting: GuildVisit | null = null;

  // Reads `store`, which is assigned further down: calling this while the store is still being
  // created would throw.
  const gates = (): GuildGates => guildGates(store.getState(), userId());

  function endVisit(): void {
    visit?.end();
    unfollow();
    visit = null;
    // The load that set these flags returns early once its visit is over and doesn't clear them
    // itself.
    isLoading = false;
    isReloadWanted = false;
  }

  /** Reads the guild's structure; the people follow, without holding it up. */
  async function load(current: GuildVisit, isFirst: boolean): Promise<void> {
    const { guildId } = current;
    isLoading = true;
    let failure: unknown = null;
    const answers = await Promise.all([
      getGuildById(guildId),
      listChannelCategories(guildId),
      getChannelsByGuild(guildId, { force: !isFirst }),
      getGuildPermissions(guildId),
    ]).catch((error: unknown) => {
      // Kept aside, because the four requests fail as one and the catch leaves only null.
      failure = error;
      return null;
    });
    // Has to come before any write: by now the store and the flags belong to another visit.
    if (current.isOver()) return;

    // Taken before the write below, which replaces the list that `forgetVanished` compares with.
    const { guild: shown, channels: before } = store.getState();
    // The guild has gone, or the user's place in it. A mere failure says neither.
    const isShut = [403, 404].includes(refusalStatus(failure) ?? 0);
    if (answers) {
      const [guild, categories, allChannels, permissions] = answers;
      const channels = dedupeById(allChannels).filter(isVisibleChannel);
      // Reads the open channel at the time of writing, since the user may have chosen another
      // during the load.
      store.setState(({ activeChannel }) => ({
        guild,
        categories: dedupeById(categories),
        channels,
        guildPermissions: new Set(permissions),
        activeChannel: chooseOpenChannel(activeChannel, channels, guild),
        loading: false,
        error: null,
      }));
      forgetVanished(before);
      void readRoles();
      void readVoiceUsers();
      void store.getState().refreshMembers();
    } else if (parting !== current && (isShut || !shown)) {
      // Reached on 403 or 404, or on any failure before a guild is shown. A 500 during a reload
      // falls through and leaves the page standing.
      const error = refusalMessage(failure) ?? "Не удалось загрузить сервер.";
      store.setState({ ...NOTHING_LOADED, loading: false, error });
      forgetVanished(before);
      if (!isShut) clock.after(RETRY_MS, () => void tryAgain(current));
    }

    isLoading = false;
    if (isReloadWanted) {
      // Cleared before the next load, so that a wish made during that one counts again.
      isReloadWanted = false;
      await load(current, false);
    }
  }

  async function tryAgain(current: GuildVisit): Promise<void> {
    if (!current.isOver() && !store.getState().guild) await store.getState().refreshGuild();
  }

  function forgetVanished(before: readonly Channel[]): void {
    // Compares ids, as a reload brings new records: with 5 and 6 before and 6 now, only 5 is
    // reported.
    const left = new Set(store.getState().channels.map(({ id }) => id));
    for (const { id } of before) {
      if (!left.has(id)) onChannelGone(id);
    }
  }

  async function readVoiceUsers(): Promise<void> {
    // Without a visit the optional call skips its arguments too, so no request goes out.
    await visit?.read("voice users", getGuildVoiceUsers(visit.guildId), {
      take: (entries) => store.setState({ voiceUsersByChannel: withVoiceUsers(NOBODY, entries) }),
      fail: () => store.setState({ voiceUsersByChannel: NOBODY }),
    });
  }

  async function readRoles(): Promise<void> {
    await visit?.read("roles", listPublicRoles(visit.guildId), {
      // There is no `fail` here: the roles shown stay when a reading fails.
      take: (roles) => store.setState({ roles: listOf(roles) }),
    });
  }

  async function readChannelPermissions(): Promise<void> {
    const { activeChannel } = store.getState();
    // With no channel open an empty list takes the same path, which also outdates a request for
    // the channel before.
    const keys = activeChannel ? getMyChannelPermissions(activeChannel.id) : [];
    await visit?.read("channel permissions", Promise.resolve(keys), {
      take: (permissions) => store.setState({ channelPermissions: new Set(permissions) }),
      fail: () =>
        store.setState(({ guildPermissions }) => ({ channelPermissions: guildPermissions })),
    });
  }

  const store: StoreApi<GuildState> = createStore((set, get, guild) => ({
    ...NOTHING_LOADED,
    guildId: null,
    loading: true,

    openGuild(guildId) {
      // Must precede the new visit and its load, whose variables it resets.
      endVisit();
      set({ ...NOTHING_LOADED, guildId, loading: guildId !== null });
      if (guildId === null) return;
      visit = beginVisit(guildId);
      // Runs up to its first await at once, so `isLoading` is set before events can ask for a
      // reload.
      void load(visit, true);
      connectGateway();
      unfollow = followGuildEvents({
        guildId,
        guild,
        gateway,
        canManageChannels: () => gates().canManageChannels,
        onHistoryCleared,
      });
    },
    close: endVisit,

    setRefusal: (refusal) => set({ refusal }),
    setActiveChannel: (activeChannel) => set({ activeChannel }),

    async refreshGuild() {
      if (!visit) return;
      // The caller's promise then resolves at once, before the wished reload has run.
      if (isLoading) isReloadWanted = true;
      else await load(visit, false);
    },
    async refreshMembers() {
      // From "known" the state stays as it is, so a failed reading leaves the list in sight.
      if (get().membersState === "failed") set({ membersState: "loading" });
      await visit?.read("members", getGuildMembers(visit.guildId), {
        take: (members) => set({ members: listOf(members), membersState: "known" }),
        fail: () => get().membersState === "loading" && set({ membersState: "failed" }),
      });
    },
    async refreshCategories() {
      await visit?.read("categories", listChannelCategories(visit.guildId), {
        take: (categories) => set({ categories: dedupeById(categories) }),
      });
    },
    async refreshPermissions() {
      await visit?.read("permissions", getGuildPermissions(visit.guildId), {
        take: (permissions) => set({ guildPermissions: new Set(permissions) }),
      });
    },

    async partWith(request) {
      const current = visit;
      // Set before sending, and kept after success, so that a refused reload doesn't empty the
      // page for this visit.
      parting = current;
      try {
        await request();
      } catch (refusal) {
        // Another parting may have begun meanwhile, and its mark must stay.
        if (parting === current) parting = null;
        // Without an answer it may have happened all the same.
        if (visit === current) void get().refreshGuild();
        throw refusal;
      }
    },

    // Null stays null: a late answer makes no partial record.
    updateGuild: (changes) => set(({ guild }) => ({ guild: guild && { ...guild, ...changes } })),

    upsertChannel(channel) {
      if (!isVisibleChannel(channel)) {
        const id = toId(channel.id);
        if (id !== null) get().removeChannel(id);
        return;
      }
      const { category = null } = channel;
      set(({ channels }) => ({ channels: withRecord(channels, { ...channel, category }) }));
      if (category) get().upsertCategory(category);
    },
    removeChannel(channelId) {
      onChannelGone(channelId);
      set(({ channels, activeChannel }) => {
        const left = withoutRecord(channels, channelId);
        const wasOpen = activeChannel?.id === channelId;
        // With 5, 6 and 7 listed and 5 open, removing 5 opens 6, while removing 6 leaves 5 open.
        // After the last one it is null.
        return { channels: left, activeChannel: wasOpen ? (left[0] ?? null) : activeChannel };
      });
    },
    upsertCategory(category) {
      if (toId(category.id) !== null) {
        set(({ categories }) => ({ categories: withRecord(categories, category) }));
      }
    },
    ...channelChanges({ guild, gates }),
    ...memberChanges({ guild, gates, gateway }),
  }));

  // The rights of the channel before must not pass for those of the new one while its own are
  // being read.
  whenChanged(
    [store],
    () => [store.getState().activeChannel?.id],
    () => store.setState({ channelPermissions: null }),
  );
  whenChanged(
    [store],
    () => [store.getState().activeChannel?.id, store.getState().guildPermissions],
    () => void readChannelPermissions(),
  );
  return store;
}

/**
 * The open channel stays while the user may see it, and stays the very record that it was: what is
 * open in it doesn't begin anew.
 */
function chooseOpenChannel(
  open: Channel | null,
  channels: readonly Channel[],
  guild: Guild,
): Channel | null {
  const listed = (id: Id | null | undefined): Channel | undefined =>
    channels.find((channel) => channel.id === id);
  if (open && listed(open.id)) return open;
  // A main channel the user can't see is not listed, so the first channel opens; with none at all,
  // null.
  return listed(guild.mainChannelId) ?? channels[0] ?? null;
}
