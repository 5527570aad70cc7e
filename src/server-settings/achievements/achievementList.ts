/*
 * Keeps a guild's achievements, the form for the next one and the steps in progress, as three
 * stores handed out together. An action checks the right to manage the guild, then runs as a named
 * step; creating and deleting afterwards change the list in place instead of reading it again.
 * Giving and taking back leave the list alone and take their member from the choices kept in the
 * form store. The step names are shared with the components, which look them up to show what is
 * busy.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  awardGuildAchievement,
  createGuildAchievement,
  deleteGuildAchievement,
  getGuildAchievements,
  revokeGuildAchievement,
} from "../../core/api/guildAchievements";
import { createOnce, removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { keepDraft } from "../../core/drafts";
import { listOf, toId } from "../../core/recordFields";
import type { GuildAchievement, Id } from "../../core/records";
import { withoutSent } from "../../core/withoutSent";
import { createFadingSteps } from "../fadingSteps";
import type { OpenGuild } from "../openGuild";
import type { SettingsDependencies } from "../settingsDependencies";

export interface AchievementForm {
  /** Of the next achievement. */
  readonly title: string;
  readonly description: string;
  readonly icon: string;
  /**
   * Not among the draft's fields, unlike title, description and icon.
   */
  readonly color: string;
  /** Whom each achievement is about to be given to or taken from, by its id. */
  readonly chosenUserIds: Readonly<Record<Id, Id>>;
  readonly create: () => Promise<void>;
  /** At once: there is no question. */
  readonly remove: (achievementId: Id) => Promise<void>;
  /**
   * Only notes the choice; nothing is sent until award or revoke.
   */
  readonly choose: (achievementId: Id, userId: Id) => void;
  readonly award: (achievementId: Id) => Promise<void>;
  readonly revoke: (achievementId: Id) => Promise<void>;
}

/** What the guild honours its members with. */
export function createAchievementList({
  guildId,
  guild,
  session,
  rights,
  clock,
}: SettingsDependencies) {
  const steps = createFadingSteps(clock);
  const { run } = steps.getState();
  // Serves both the list's own loading and createOnce, so the two get the same kind of rows.
  const read = async (): Promise<GuildAchievement[]> => listOf(await getGuildAchievements(guildId));
  const list = createReading<readonly GuildAchievement[]>({
    initial: [],
    read,
    failure: "Не удалось загрузить достижения.",
  });
  // A function, so that rights are looked up at each action and a right lost meanwhile counts at
  // once.
  const canManage = (): boolean => rights.getState().canManageGuild;

  const form: StoreApi<AchievementForm> = createStore<AchievementForm>((set, get) => {
    /** Giving and taking back exclude each other: the service might hear them the other way round. */
    async function decide(
      achievementId: Id,
      send: typeof awardGuildAchievement,
      told: { done: string; failure: string },
    ): Promise<void> {
      // Looked up against the members of this moment: someone chosen earlier who has left gives
      // null, and nothing is sent.
      const userId = chosenMemberIn(guild.getState(), get().chosenUserIds[achievementId]);
      if (!canManage() || userId === null) return;
      await run(`award ${achievementId}`, () => send(guildId, achievementId, userId), {
        ...told,
        silence: SERVICE_SILENT,
      });
    }

    return {
      title: "",
      description: "",
      icon: "🏆",
      color: "#4ad8c5",
      chosenUserIds: {},

      async create() {
        // What was typed at the press. It is needed again after the answer, to tell sent text from
        // text added since.
        const { title, description, icon, color } = get();
        if (!canManage() || !title.trim()) return;
        // Blank optional fields become undefined: a description of "  " is sent as none, not as an
        // empty text.
        const achievement = {
          title: title.trim(),
          description: description.trim() || undefined,
          icon: icon.trim() || undefined,
          color: color.trim() || undefined,
        };
        const creation = {
          create: () => createGuildAchievement(guildId, achievement),
          list: read,
          known: list.getState().value,
          // Compared with the trimmed title, as that is what was sent: " Hero " in the form is
          // looked for as "Hero".
          isMeant: (one: GuildAchievement) => one.title === achievement.title,
        };
        await run("create", () => createOnce(creation, clock), {
          failure: "Не удалось создать достижение.",
          take(created) {
            // It may have been read before the answer came.
            const isOther = ({ id }: GuildAchievement): boolean => id !== created.id;
            // Removes the new one before putting it first. With B and A known, creating C gives C,
            // B, A, and so it does if C was already read: no duplicate keys in the list.
            list.getState().change((known) => [created, ...known.filter(isOther)]);
            // The fields are read afresh here, since the user may have gone on typing while the
            // request ran. Icon and colour are not touched, so they carry over to the next
            // achievement.
            set({
              title: withoutSent(get().title, title),
              description: withoutSent(get().description, description),
            });
          },
        });
      },

      async remove(achievementId) {
        if (!canManage()) return;
        const remove = () => deleteGuildAchievement(guildId, achievementId);
        await run(`delete ${achievementId}`, () => removeOnce(remove, clock), {
          failure: "Не удалось удалить достижение.",
          // Filters the list as it is when the deletion is done, so what was added meanwhile
          // stays.
          take: () =>
            list.getState().change((known) => known.filter(({ id }) => id !== achievementId)),
        });
      },

      // Copies the other choices, because set merges the top level only and would otherwise drop
      // them.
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

  // Read once, when the stores are made: the draft stays with this user.
  const userId = toId(session.getState().user?.id);
  // The guild's id in the name keeps drafts of different guilds apart. Chosen members are left out
  // and start empty each time.
  keepDraft(form, {
    userId,
    name: `achievement:${guildId}`,
    fields: ["title", "description", "icon"],
  });
  return { form, list, steps };
}

/** Whoever has left the guild since he was chosen is chosen no longer. */
export function chosenMemberIn(
  { members }: Pick<OpenGuild, "members">,
  userId: Id | undefined,
): Id | null {
  const isMember = members.some(({ user }) => toId(user?.id) === userId);
  return isMember ? userId! : null;
}
