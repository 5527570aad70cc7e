/*
 * Holds the state behind the invitation tab in three stores: the typed form with its actions, the
 * list as read from the service, and the steps that are running or have ended. An action checks
 * the input first, then sends its request through `run`, which gets the texts for success and
 * failure and a `take` that applies the answer. The form changes the list only through the `links`
 * store, by reloading it or by filtering it.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  buildGuildInviteLink,
  createInvite,
  getGuildInvites,
  revokeGuildInvite,
} from "../../core/api/invites";
import { removeOnce } from "../../core/api/listedOnce";
import { createReading } from "../../core/api/reading";
import { listOf } from "../../core/recordFields";
import type { GuildInvite, Id } from "../../core/records";
import { copyTextToClipboard } from "../../ui/copyTextToClipboard";
import type { SettingsDependencies } from "../settingsDependencies";
import { createSteps } from "../steps";

export interface InviteForm {
  readonly mode: "permanent" | "temporary";
  /** As typed; so is the limit of uses. */
  readonly minutes: string;
  readonly maxUses: string;
  /** Made or copied last. */
  readonly lastLink: string;
  readonly create: () => Promise<void>;
  readonly revoke: (inviteId: Id) => Promise<void>;
  readonly tellCopied: (link: string, isCopied: boolean) => void;
  /** Each opening of the settings begins anew. */
  readonly reset: () => void;
}

/**
 * Serves as the first state and for `reset`. It holds no actions, so merging it into the store
 * leaves those as they are.
 */
const BEGINNING = { mode: "permanent", minutes: "60", maxUses: "0", lastLink: "" } as const;

/** The links into the guild: those that there are, and a new one. */
export function createInviteList({ guildId, rights, clock }: SettingsDependencies) {
  const steps = createSteps();
  const { run, refuse } = steps.getState();
  const read = async (): Promise<GuildInvite[]> => listOf(await getGuildInvites(guildId));
  const links = createReading<readonly GuildInvite[]>({
    initial: [],
    read,
    failure: "Не удалось загрузить приглашения.",
  });

  const form: StoreApi<InviteForm> = createStore<InviteForm>((set, get) => ({
    ...BEGINNING,

    async create() {
      if (!rights.getState().canManageGuild) return;
      const { mode, minutes, maxUses } = get();
      // Null stands for a link without an end. For a temporary one "1.9" gives 1, while "0.5"
      // gives 0 and is refused below.
      const expiresInMinutes = mode === "temporary" ? wholeNumber(minutes) : null;
      if (expiresInMinutes !== null && expiresInMinutes < 1) {
        refuse("Укажите срок жизни ссылки в минутах (минимум 1).");
        return;
      }
      // A negative limit becomes 0, which means no limit: "-5" gives 0 and "3.8" gives 3.
      const limits = { expiresInMinutes, maxUses: Math.max(0, wholeNumber(maxUses)) };
      const isDone = await run("new invite", () => createInvite(guildId, limits), {
        failure: "Не удалось создать приглашение.",
        take({ code }) {
          const lastLink = buildGuildInviteLink(code);
          // The link is shown before copying and reloading begin. Neither is awaited, so the
          // invitation counts as made even if the list can't be read.
          set({ lastLink });
          void copyTextToClipboard(lastLink);
          void links.getState().load();
        },
        done: "Приглашение создано.",
      });
      // Without an answer the list shows whether there is one more.
      if (isDone === false) void links.getState().load();
    },

    async revoke(inviteId) {
      const revoke = () => revokeGuildInvite(guildId, inviteId);
      await run(`invite ${inviteId}`, () => removeOnce(revoke, clock), {
        failure: "Не удалось отозвать приглашение.",
        // The row is taken out of the known list without reading it again, so other revocations
        // under way aren't disturbed.
        take: () => links.getState().change((known) => known.filter(({ id }) => id !== inviteId)),
        done: "Приглашение отозвано.",
      });
    },

    tellCopied(lastLink, isCopied) {
      // Set also when copying failed, so the link is there to be copied by hand.
      set({ lastLink });
      if (isCopied) steps.setState({ notice: "Ссылка скопирована." });
      else refuse("Не удалось скопировать ссылку.");
    },

    reset() {
      set(BEGINNING);
      steps.getState().clear();
    },
  }));

  return { form, links, steps };
}

/** 0 for what is no number. */
function wholeNumber(typed: string): number {
  // Blank text also gives 0, since `Number("")` is 0.
  const number = Number(typed);
  return Number.isFinite(number) ? Math.trunc(number) : 0;
}
