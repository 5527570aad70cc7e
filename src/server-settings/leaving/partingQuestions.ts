import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { deleteGuild, getMyGuilds, leaveGuild } from "../../core/api/guilds";
import { sendOnce } from "../../core/api/sendOnce";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { SettingsDependencies } from "../settingsDependencies";

/** A question whose answer takes the guild from the user. */
export interface PartingQuestion<Answer> extends AttemptState {
  readonly isAsked: boolean;
  /** The guild is gone: the user has to go elsewhere. */
  readonly isDone: boolean;
  readonly ask: () => void;
  /** What already runs goes on. */
  readonly close: () => void;
  readonly confirm: (answer: Answer) => Promise<void>;
}

interface Words<Answer> {
  /** Why the answer won't do, or null. */
  findFault: (answer: Answer) => string | null;
  send: (answer: Answer) => Promise<void>;
  failure: string;
}

function createQuestion<Answer>(
  { guildId, guild, clock }: SettingsDependencies,
  { findFault, send, failure }: Words<Answer>,
): StoreApi<PartingQuestion<Answer>> {
  /** Also when the answer was lost on its way. */
  const isGone = async (): Promise<boolean> =>
    (await getMyGuilds({ force: true })).every(({ id }) => id !== guildId);
  async function part(answer: Answer): Promise<void> {
    await sendOnce({ send: () => send(answer), isDone: isGone }, clock);
  }
  return createStore<PartingQuestion<Answer>>((set, get) => ({
    isAsked: false,
    isDone: false,
    busy: false,
    error: null,
    ask: () => set({ isAsked: true, ...(!get().busy && { error: null }) }),
    close: () => set({ isAsked: false }),
    async confirm(answer) {
      if (get().busy) return;
      const error = findFault(answer);
      set({ error });
      if (error) return;
      await attempt(() => guild.getState().partWith(() => part(answer)), {
        show: set,
        failure,
        take: () => set({ isAsked: false, isDone: true }),
      });
    },
  }));
}

/** The way out, for every member. An owner names the user who takes the guild over. */
export function createLeaveQuestion(dependencies: SettingsDependencies) {
  const { guildId, guild, rights } = dependencies;
  return createQuestion<Id | null>(dependencies, {
    findFault(heirId) {
      const isMember = guild.getState().members.some(({ user }) => toId(user?.id) === heirId);
      const lacksHeir = rights.getState().isOwner && (heirId === null || !isMember);
      return lacksHeir ? "Выберите нового владельца сервера." : null;
    },
    send: (heirId) =>
      leaveGuild(guildId, rights.getState().isOwner && heirId ? { newOwnerId: heirId } : {}),
    failure: "Не удалось покинуть сервер.",
  });
}

/** The end of the guild for everybody. The answer is its name. */
export function createDeletionQuestion(dependencies: SettingsDependencies) {
  const { guildId, guild, rights } = dependencies;
  return createQuestion<string>(dependencies, {
    findFault(typed) {
      // The guild may have got another owner since the question was asked.
      if (!rights.getState().isOwner) return "Только владелец может удалить сервер.";
      const name = guild.getState().guild?.name.trim();
      const isMeant = Boolean(name) && typed.trim() === name;
      return isMeant ? null : "Введите название сервера для подтверждения.";
    },
    send: () => deleteGuild(guildId),
    failure: "Не удалось удалить сервер.",
  });
}
