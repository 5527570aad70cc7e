import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { getGuildAwards } from "../core/api/guildAchievements";
import { getUserProfile, getUserTotals } from "../core/api/people";
import { toId } from "../core/recordFields";
import type { GuildAward, Id, UserProfile } from "../core/records";

/** What a card knows of its person. Another person gets a store of his own, so that no late answer concerns him. */
export interface ProfileState {
  /** The record that the card was opened with, then with what the service adds. */
  person: Partial<UserProfile>;
  /** How many friends and guilds the service counts. */
  totals: AttemptState & { readonly friends: number | null; readonly guilds: number | null };
  /** In the guild that the card was opened from. */
  awards: AttemptState & { readonly list: readonly GuildAward[] };
  read: () => void;
}

export function createProfile(
  person: Partial<UserProfile>,
  /** Null where no awards are shown. */
  awardsGuildId: Id | null,
): StoreApi<ProfileState> {
  const userId = toId(person.id);

  return createStore<ProfileState>((set, get) => {
    async function readPerson(id: Id): Promise<void> {
      try {
        const details = await getUserProfile(id);
        set({ person: { ...person, ...details } });
      } catch {
        // What the card was opened with says enough.
      }
    }

    function readTotals(id: Id): Promise<boolean> {
      return attempt(() => getUserTotals(id), {
        show: (state) => set({ totals: { ...get().totals, ...state } }),
        failure: "Не удалось загрузить данные.",
        take: ({ totalFriendsCount: friends = null, totalGuildsCount: guilds = null }) =>
          set({ totals: { ...get().totals, friends, guilds } }),
      });
    }

    function readAwards(id: Id, guildId: Id): Promise<boolean> {
      return attempt(() => getGuildAwards(guildId, id), {
        show: (state) => set({ awards: { ...get().awards, ...state } }),
        failure: "Не удалось загрузить достижения сервера.",
        take: (list) => set({ awards: { ...get().awards, list } }),
      });
    }

    return {
      person,
      totals: { busy: userId !== null, error: null, friends: null, guilds: null },
      awards: { busy: true, error: null, list: [] },
      read() {
        if (userId === null) return;
        void readPerson(userId);
        void readTotals(userId);
        if (awardsGuildId !== null) void readAwards(userId, awardsGuildId);
      },
    };
  });
}
