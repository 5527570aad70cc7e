import type { StoreApi } from "zustand";
import { listChannelCategories } from "../../core/api/categories";
import { getChannelsByGuild, getMyChannelPermissions } from "../../core/api/channels";
import { getGuildMembers, justReadMembers } from "../../core/api/guildMembers";
import { getGuildById, getGuildPermissions } from "../../core/api/guilds";
import { getGuildVoiceUsers } from "../../core/api/guildVoice";
import type { VoiceChannelUsers } from "../../core/api/guildVoice";
import { newestReply } from "../../core/api/newestReply";
import { isRefused } from "../../core/api/refusal";
import { listPublicRoles } from "../../core/api/roles";
import { untilAnswered } from "../../core/api/sendOnce";
import type { Clock } from "../../core/clock";
import { listOf, ownerIdOf } from "../../core/recordFields";
import type {
  Channel,
  ChannelCategory,
  Guild,
  GuildMember,
  Id,
  PermissionKey,
} from "../../core/records";
import { dedupeById } from "./guildLists";
import type { GuildState } from "./guildState";
import { partReader } from "./partReader";
import { readInTurn } from "./readInTurn";
import { NOBODY, withVoiceUsers } from "./voiceSeats";

export type GuildParts = ReturnType<typeof guildParts>;
export type GuildStructure = [Guild, ChannelCategory[], Channel[], PermissionKey[]];

/** After a reading of the people that failed. */
const RETRY_MS = 5000;

interface Dependencies {
  guildId: Id;
  guild: StoreApi<GuildState>;
  clock: Clock;
  /** From then on the page hears who comes and goes. */
  isHeard: Promise<void>;
  showStructure: (structure: GuildStructure) => void;
  showFailure: (failure: unknown) => void;
}

/** What is read of a guild from its opening until its `end`. Later answers count for nothing. */
export function guildParts(dependencies: Dependencies) {
  const { guildId, guild, clock, isHeard, showStructure, showFailure } = dependencies;
  const { getState: get, setState: set } = guild;
  const reader = partReader(guild, () => isOver);
  const beginChannelPermissions = newestReply();
  let isOver = false;
  let peopleChangedAt = Date.now();
  let arePeopleOutdated = true;
  /**
   * What is told of the voice channels while they are being read. In a large guild that never stops: it is laid over
   * the older answer, which would be asked for again without end.
   */
  let voiceNews: VoiceChannelUsers[] | null = null;

  const after: Clock["after"] = (delayMs, job) =>
    clock.after(delayMs, () => {
      if (!isOver) job();
    });

  function showVoiceUsers(entries: VoiceChannelUsers[]): void {
    const newest = [...entries, ...(voiceNews ?? [])];
    voiceNews = null;
    set({ voiceUsersByChannel: withVoiceUsers(NOBODY, newest) });
  }

  function showPeople(members: GuildMember[]): void {
    if (!isOver) set({ members: listOf(members), membersState: "known" });
  }

  async function readPeople(): Promise<void> {
    if (isOver || !arePeopleOutdated) return;
    arePeopleOutdated = false;
    try {
      showPeople(await getGuildMembers(guildId, peopleChangedAt));
    } catch (failure) {
      if (isOver) return;
      arePeopleOutdated = true;
      if (get().membersState === "loading") set({ membersState: "failed" });
      if (!isRefused(failure)) after(RETRY_MS, () => void readPeopleInTurn(false));
    }
  }
  const readPeopleInTurn = readInTurn(readPeople, clock);
  // Read before this page listened: it shows until the newest list has come.
  justReadMembers(guildId)?.then(
    (members) => {
      if (get().membersState === "loading") showPeople(members);
    },
    () => {
      // The newest list is on its way.
    },
  );

  /** Asks until the service answers, or the guild closes. */
  const readerOf = <Part extends keyof GuildState, Answer>(
    part: Part,
    ask: (guildId: Id) => Promise<Answer>,
    take: (answer: Answer) => void,
  ) => reader([part], { ask: () => untilAnswered(() => ask(guildId), after), take });

  return {
    end(): void {
      isOver = true;
    },
    /** Somebody may have come or gone just now. */
    notePeopleChange(): void {
      peopleChangedAt = Date.now();
      arePeopleOutdated = true;
    },
    /** Unless they are as they were read last. */
    async readMembers({ isAwaited = false } = {}): Promise<void> {
      if (get().membersState === "failed") set({ membersState: "loading" });
      await isHeard;
      await readPeopleInTurn(isAwaited);
    },

    readStructure: reader(["guild", "categories", "channels", "guildPermissions"], {
      ask: () =>
        Promise.all([
          getGuildById(guildId),
          listChannelCategories(guildId),
          getChannelsByGuild(guildId, { force: true }),
          getGuildPermissions(guildId),
        ]),
      take: showStructure,
      fail: showFailure,
    }),
    /** Its name, looks and settings. */
    readRecord: readerOf("guild", getGuildById, (record) => {
      const { guild: before, refreshGuild } = get();
      set({ guild: record });
      // Whoever owns it now, or no longer, sees other channels.
      if (before && ownerIdOf(before) !== ownerIdOf(record)) void refreshGuild({ people: false });
    }),
    readRoles: readerOf("roles", listPublicRoles, (roles) =>
      set({ roles: dedupeById(listOf(roles)) }),
    ),
    readCategories: readerOf("categories", listChannelCategories, (categories) =>
      set({ categories: dedupeById(listOf(categories)) }),
    ),
    readPermissions: readerOf("guildPermissions", getGuildPermissions, (permissions) =>
      set({ guildPermissions: new Set(permissions) }),
    ),

    readVoiceUsers: reader([], {
      ask() {
        voiceNews = [];
        return getGuildVoiceUsers(guildId);
      },
      take: (entries) => showVoiceUsers(listOf(entries)),
      fail: () => showVoiceUsers([]),
    }),
    takeVoiceUsers: (channel: VoiceChannelUsers): void => {
      voiceNews?.push(channel);
      set(({ voiceUsersByChannel }) => ({
        voiceUsersByChannel: withVoiceUsers(voiceUsersByChannel, [channel]),
      }));
    },

    /** Those of the open channel, which may be another one before the answer has come. */
    async readChannelPermissions(): Promise<void> {
      const { activeChannel } = get();
      const isCurrent = beginChannelPermissions();
      const keys = activeChannel ? getMyChannelPermissions(activeChannel.id) : [];
      const permissions = await Promise.resolve(keys).catch(() => get().guildPermissions);
      if (!isOver && isCurrent()) set({ channelPermissions: new Set(permissions) });
    },
  };
}
