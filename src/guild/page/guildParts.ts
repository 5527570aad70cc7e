import type { StoreApi } from "zustand";
import { listChannelCategories } from "../../core/api/categories";
import { getMyChannelPermissions } from "../../core/api/channels";
import { getGuildMembers, justReadMembers } from "../../core/api/guildMembers";
import { getGuildById, getGuildPermissions } from "../../core/api/guilds";
import { getGuildVoiceUsers } from "../../core/api/guildVoice";
import type { VoiceChannelUsers } from "../../core/api/guildVoice";
import { isRefused } from "../../core/api/refusal";
import { listPublicRoles } from "../../core/api/roles";
import { untilAnswered } from "../../core/api/sendOnce";
import type { Clock } from "../../core/clock";
import { listOf, ownerIdOf } from "../../core/recordFields";
import type { GuildMember, Id } from "../../core/records";
import { dedupeById } from "./guildLists";
import type { GuildState } from "./guildState";
import type { GuildVisit } from "./guildVisit";
import { readInTurn } from "./readInTurn";
import { NOBODY, withVoiceUsers } from "./voiceSeats";

export type GuildParts = ReturnType<typeof guildParts>;

/** After a reading of the people that failed. */
const RETRY_MS = 5000;

interface Dependencies {
  guild: StoreApi<GuildState>;
  visit: GuildVisit;
  clock: Clock;
  /** From then on the page hears who comes and goes. */
  isHeard: Promise<void>;
}

/** What is read of an open guild one by one, and holds up nothing else. */
export function guildParts({ guild, visit, clock, isHeard }: Dependencies) {
  const { guildId, read } = visit;
  const { getState: get, setState: set } = guild;
  let peopleChangedAt = Date.now();
  let arePeopleOutdated = true;
  /** What is told of the voice channels while they are being read. The answer may be older. */
  let voiceNews: VoiceChannelUsers[] | null = null;

  function showVoiceUsers(entries: VoiceChannelUsers[]): void {
    const newest = [...entries, ...(voiceNews ?? [])];
    voiceNews = null;
    set({ voiceUsersByChannel: withVoiceUsers(NOBODY, newest) });
  }

  const showPeople = (members: GuildMember[]): void =>
    set({ members: listOf(members), membersState: "known" });

  async function readPeople(): Promise<void> {
    if (visit.isOver() || !arePeopleOutdated) return;
    arePeopleOutdated = false;
    await read("members", getGuildMembers(guildId, peopleChangedAt), {
      take: showPeople,
      fail(failure) {
        arePeopleOutdated = true;
        if (get().membersState === "loading") set({ membersState: "failed" });
        else if (!isRefused(failure)) clock.after(RETRY_MS, () => void readPeopleInTurn(false));
      },
    });
  }
  const readPeopleInTurn = readInTurn(readPeople, clock);
  // Read before this page listened: it shows until the newest list has come.
  const justRead = justReadMembers(guildId);
  if (justRead) void read("members", justRead, { take: showPeople });

  /** Events change these lists too. An answer that may be older than the last one is asked for again. */
  function readList<Part extends "roles" | "categories">(
    part: Part,
    request: (guildId: Id) => Promise<GuildState[Part][number][]>,
  ): Promise<void> {
    const { [part]: before } = get();
    const answer = untilAnswered(() => request(guildId), clock.after);
    return read(part, answer, {
      take(list) {
        if (get()[part] === before) set({ [part]: dedupeById(listOf(list)) });
        else void readList(part, request);
      },
    });
  }

  return {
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

    /** Its name, looks and settings. */
    readRecord: () =>
      read(
        "record",
        untilAnswered(() => getGuildById(guildId), clock.after),
        {
          take(record) {
            const { guild: before, refreshGuild } = get();
            set({ guild: record });
            // Whoever owns it now, or no longer, sees other channels.
            if (before && ownerIdOf(before) !== ownerIdOf(record))
              void refreshGuild({ people: false });
          },
        },
      ),

    readVoiceUsers(): Promise<void> {
      voiceNews = [];
      return read("voice users", getGuildVoiceUsers(guildId), {
        take: (entries) => showVoiceUsers(listOf(entries)),
        fail: () => showVoiceUsers([]),
      });
    },
    takeVoiceUsers: (channel: VoiceChannelUsers): void => {
      voiceNews?.push(channel);
      set(({ voiceUsersByChannel }) => ({
        voiceUsersByChannel: withVoiceUsers(voiceUsersByChannel, [channel]),
      }));
    },

    readRoles: () => readList("roles", listPublicRoles),
    readCategories: () => readList("categories", listChannelCategories),
    readPermissions: () =>
      read(
        "permissions",
        untilAnswered(() => getGuildPermissions(guildId), clock.after),
        {
          take: (permissions) => set({ guildPermissions: new Set(permissions) }),
        },
      ),
    readChannelPermissions(): Promise<void> {
      const { activeChannel } = get();
      const keys = activeChannel ? getMyChannelPermissions(activeChannel.id) : [];
      return read("channel permissions", Promise.resolve(keys), {
        take: (permissions) => set({ channelPermissions: new Set(permissions) }),
        fail: () => set(({ guildPermissions }) => ({ channelPermissions: guildPermissions })),
      });
    },
  };
}
