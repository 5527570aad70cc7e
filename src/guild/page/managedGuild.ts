/*
 * Keeps the state of the open guild in a zustand store and gives each visit its own set of
 * readers. Opening a guild ends the previous visit, empties the state, starts reading the
 * structure and then follows the gateway's events. What was read comes back through one callback
 * for success and one for failure; success also sets off the reads of roles, voice users and
 * members. The store's methods reach the readers through a shared variable that is null between
 * visits, so a refresh with nothing open does nothing.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { refusalMessage, refusalStatus } from "../../core/api/refusal";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import { untilConnected } from "../../core/gateway/untilConnected";
import { toId } from "../../core/recordFields";
import type { Channel, Guild, Id } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { channelChanges } from "./channelChanges";
import type { ChannelChanges } from "./channelChanges";
import { followGuildEvents } from "./guildEvents";
import { guildGates } from "./guildGates";
import type { GuildGates } from "./guildGates";
import { dedupeById, isVisibleChannel, withoutRecord, withRecord } from "./guildLists";
import { guildParts } from "./guildParts";
import type { GuildParts, GuildStructure } from "./guildParts";
import type { GuildState } from "./guildState";
import { memberChanges } from "./memberChanges";
import type { MemberChanges } from "./memberChanges";
import { NOBODY } from "./voiceSeats";

/** Between two tries to read a guild that a failing service doesn't give. */
const RETRY_MS = 5000;

/**
 * Has neither guildId nor loading, so whoever spreads it decides those two: a failed read keeps
 * the guildId, while openGuild replaces it.
 */
const NOTHING_LOADED = {
  guild: null,
  categories: [],
  channels: [],
  wantedPlaces: null,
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

/** The open guild, with what its managers change in it. */
export interface ManagedGuild extends GuildState, ChannelChanges, MemberChanges {}

interface GuildDependencies {
  gateway: Gateway;
  /**
   * Asked anew at each check of the gates, so a change of user needs no new store.
   */
  userId: () => Id | null;
  /** The channel was deleted, or the user may not see it any more. */
  onChannelGone: (channelId: Id) => void;
  onHistoryCleared: (channelId: Id) => void;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createManagedGuild({
  gateway,
  userId,
  onChannelGone,
  onHistoryCleared,
  clock = pageClock,
}: GuildDependencies): StoreApi<ManagedGuild> {
  // Set only from openGuild to endVisit. Its identity stands for the visit: code that waited
  // compares it to learn whether the same visit is still going on.
  let parts: GuildParts | null = null;
  let unfollow = (): void => {};
  let cancelRetry = (): void => {};
  /** What the user is leaving, and will not find again. */
  let parting: GuildParts | null = null;

  // Reads the store when called, so it mustn't be called while createStore is still running its
  // initializer: store has no value until then.
  const gates = (): GuildGates => guildGates(store.getState(), userId());

  // Leaves the store's state as it is; openGuild empties it separately, and close doesn't.
  function endVisit(): void {
    parts?.end();
    unfollow();
    cancelRetry();
    parts = null;
  }

  /** The people follow, without holding it up. */
  function showStructure([guild, categories, allChannels, permissions]: GuildStructure): void {
    cancelRetry();
    // Taken before the new list goes in, or forgetVanished would have nothing to compare.
    const { channels: before } = store.getState();
    const channels = dedupeById(allChannels).filter(isVisibleChannel);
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
    void parts?.readRoles();
    void parts?.readVoiceUsers();
    void parts?.readMembers();
  }

  // A 403 or 404 empties the page and ends the retries. A 500 leaves a guild already shown on
  // screen, or shows the error if there is none, and tries again after 5000 ms either way. While
  // the user is leaving this guild, a failure changes nothing shown.
  function showFailure(failure: unknown): void {
    const { guild: shown, channels: before, refreshGuild } = store.getState();
    // The guild has gone, or the user's place in it. A mere failure says neither.
    const isShut = [403, 404].includes(refusalStatus(failure) ?? 0);
    if (parting !== parts && (isShut || !shown)) {
      const error = refusalMessage(failure) ?? "Не удалось загрузить сервер.";
      store.setState({ ...NOTHING_LOADED, loading: false, error });
      if (isShut) forgetVanished(before);
    }
    // Cancelling first keeps at most one retry waiting, however many reads fail.
    cancelRetry();
    if (!isShut) cancelRetry = clock.after(RETRY_MS, () => void refreshGuild({ people: false }));
  }

  // Must run after the store has the new list. With channels 1, 2, 3 before and 1, 3 now, it
  // reports 2; after a refusal that emptied the list, it reports all three.
  function forgetVanished(before: readonly Channel[]): void {
    const left = new Set(store.getState().channels.map(({ id }) => id));
    for (const { id } of before) {
      if (!left.has(id)) onChannelGone(id);
    }
  }

  const store: StoreApi<ManagedGuild> = createStore((set, get, guild) => ({
    ...NOTHING_LOADED,
    guildId: null,
    loading: true,

    openGuild(guildId) {
      endVisit();
      set({ ...NOTHING_LOADED, guildId, loading: guildId !== null });
      if (guildId === null) return;
      parts = guildParts({
        guildId,
        guild,
        clock,
        isHeard: untilConnected(gateway, clock),
        showStructure,
        showFailure,
      });
      void parts.readStructure();
      unfollow = followGuildEvents({
        guildId,
        guild,
        gateway,
        userId,
        // A function, so that each event is judged by the permissions of that moment; at opening
        // none are loaded yet.
        canManageChannels: () => gates().canManageChannels,
        onHistoryCleared,
        onVoiceUsers: parts.takeVoiceUsers,
      });
    },
    close: endVisit,

    setRefusal: (refusal) => set({ refusal }),
    setActiveChannel: (activeChannel) => set({ activeChannel }),

    async refreshGuild({ people = true } = {}) {
      if (people) parts?.notePeopleChange();
      await parts?.readStructure();
    },
    async refreshMembers() {
      parts?.notePeopleChange();
      await parts?.readMembers({ isAwaited: true });
    },
    // A structure read also brings the guild's record and ends by reading the members, so it
    // replaces the other two. The change of people is noted up front, hence people: false, which
    // keeps it from being noted twice.
    async refreshChanged({ structure, record, people }) {
      if (people) parts?.notePeopleChange();
      if (structure) await get().refreshGuild({ people: false });
      else await Promise.all([record && parts?.readRecord(), people && parts?.readMembers()]);
    },
    refreshCategories: async () => parts?.readCategories(),
    refreshPermissions: async () => parts?.readPermissions(),

    async partWith(request) {
      const current = parts;
      // Set before the request, because a read may be refused while the request is still under
      // way. It stays set after success.
      parting = current;
      try {
        await request();
      } catch (refusal) {
        // Cleared only if no later parting from another visit has taken its place.
        if (parting === current) parting = null;
        // Without an answer it may have happened all the same.
        if (parts === current) void get().refreshGuild();
        throw refusal;
      }
    },

    updateGuild: (changes) => set(({ guild }) => ({ guild: guild && { ...guild, ...changes } })),

    upsertChannel(channel) {
      // A channel that stops being visible arrives as an update but is handled as a removal.
      if (!isVisibleChannel(channel)) {
        const id = toId(channel.id);
        if (id !== null) get().removeChannel(id);
        return;
      }
      const { category = null } = channel;
      set(({ channels }) => ({ channels: withRecord(channels, { ...channel, category }) }));
      if (category) get().upsertCategory(category);
    },
    // With 1, 2, 3 listed and 2 open, removing 2 opens 1, while removing 3 leaves 2 open. Removing
    // the last one leaves null.
    removeChannel(channelId) {
      onChannelGone(channelId);
      set(({ channels, activeChannel }) => {
        const left = withoutRecord(channels, channelId);
        const wasOpen = activeChannel?.id === channelId;
        return { channels: left, activeChannel: wasOpen ? (left[0] ?? null) : activeChannel };
      });
    },
    upsertCategory(category) {
      if (toId(category.id) !== null) {
        set(({ categories }) => ({ categories: withRecord(categories, category) }));
      }
    },
    ...channelChanges({ guild, gates }),
    ...memberChanges({ guild, gates, gateway, clock }),
  }));

  // Permissions of the former channel mustn't count for the new one while its own are being read.
  whenChanged(
    [store],
    () => [store.getState().activeChannel?.id],
    () => store.setState({ channelPermissions: null }),
  );
  whenChanged(
    [store],
    () => {
      // The category comes from the list because activeChannel may be an older record, kept by
      // chooseOpenChannel, that still names the former category.
      const { activeChannel, guildPermissions, channels, guild } = store.getState();
      // A channel takes on what its category decides, and may be moved into another one.
      const listed = channels.find(({ id }) => id === activeChannel?.id);
      // Nobody writes in the system channel, which may become another one.
      const systemChannelId = toId(guild?.systemChannelId);
      return [activeChannel?.id, guildPermissions, listed?.category?.id, systemChannelId];
    },
    () => void parts?.readChannelPermissions(),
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
  // Returns the record held so far, not the listed one, even if the listed one has newer fields.
  if (open && listed(open.id)) return open;
  // The main channel counts only if it is among the visible ones; otherwise the first visible
  // channel opens.
  return listed(guild.mainChannelId) ?? channels[0] ?? null;
}
