import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  awardGuildAchievement,
  createGuildAchievement,
  deleteGuildAchievement,
  getGuildAchievements,
  revokeGuildAchievement,
} from "../../core/api/guildAchievements";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildAchievement, Id } from "../../core/records";
import { dropItem } from "../dropItem";
import { createFadingSteps } from "../fadingSteps";
import type { SettingsDependencies } from "../settingsDependencies";

export interface AchievementForm {
  /** Of the next achievement. */
  readonly title: string;
  readonly description: string;
  readonly icon: string;
  readonly color: string;
  /** Whom each achievement is about to be given to or taken from, by its id. */
  readonly chosenUserIds: Readonly<Record<Id, Id>>;
  readonly create: () => Promise<void>;
  /** At once: there is no question. */
  readonly remove: (achievementId: Id) => Promise<void>;
  readonly choose: (achievementId: Id, userId: Id) => void;
  readonly award: (achievementId: Id) => Promise<void>;
  readonly revoke: (achievementId: Id) => Promise<void>;
}

/** What the guild honours its members with. */
export function createAchievementList({ guildId, rights, clock }: SettingsDependencies) {
  const steps = createFadingSteps(clock);
  const { run } = steps.getState();
  const list = createReading<readonly GuildAchievement[]>({
    initial: [],
    read: async () => listOf(await getGuildAchievements(guildId)),
    failure: "Не удалось загрузить достижения.",
  });
  const canManage = (): boolean => rights.getState().canManageGuild;

  const form: StoreApi<AchievementForm> = createStore<AchievementForm>((set, get) => {
    /** Giving and taking back exclude each other: the service might hear them the other way round. */
    async function decide(
      achievementId: Id,
      send: typeof awardGuildAchievement,
      told: { done: string; failure: string },
    ): Promise<void> {
      const userId = get().chosenUserIds[achievementId];
      if (!canManage() || !userId) return;
      await run(`award ${achievementId}`, () => send(guildId, achievementId, userId), told);
    }

    return {
      title: "",
      description: "",
      icon: "🏆",
      color: "#4ad8c5",
      chosenUserIds: {},

      async create() {
        const { title, description, icon, color } = get();
        if (!canManage() || !title.trim()) return;
        const achievement = {
          title: title.trim(),
          description: description.trim() || undefined,
          icon: icon.trim() || undefined,
          color: color.trim() || undefined,
        };
        await run("create", () => createGuildAchievement(guildId, achievement), {
          failure: "Не удалось создать достижение.",
          take(created) {
            const { value, loading, load } = list.getState();
            list.setState({ value: [created, ...value] });
            if (loading) void load();
            // What was typed meanwhile is the next one.
            if (get().title === title) set({ title: "" });
            if (get().description === description) set({ description: "" });
          },
        });
      },

      async remove(achievementId) {
        if (!canManage()) return;
        await run(`delete ${achievementId}`, () => deleteGuildAchievement(guildId, achievementId), {
          failure: "Не удалось удалить достижение.",
          take: () => dropItem(list, ({ id }) => id === achievementId),
        });
      },

      choose: (achievementId, userId) =>
        set({ chosenUserIds: { ...get().chosenUserIds, [achievementId]: userId } }),
      award: (id) =>
        decide(id, awardGuildAchievement, {
          done: "Достижение выдано.",
          failure: "Не удалось выдать достижение.",
        }),
      revoke: (id) =>
        decide(id, revokeGuildAchievement, {
          done: "Достижение снято.",
          failure: "Не удалось снять достижение.",
        }),
    };
  });

  return { form, list, steps };
}
