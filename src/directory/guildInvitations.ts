/*
 * Builds a pair of stores: the pending invitations read from the service, and the user's answers
 * to them. An answer is sent through an attempt keyed by the invitation's id, and once it is done
 * the invitation is filtered out of the list, which needs no new reading for that.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attemptsByKey } from "../core/api/attemptsByKey";
import { acceptGuildInvite, getPendingGuildInvites, rejectGuildInvite } from "../core/api/invites";
import { removeOnce } from "../core/api/listedOnce";
import { createReading } from "../core/api/reading";
import type { Reading } from "../core/api/reading";
import { inviteIdOf, listOf } from "../core/recordFields";
import type { Id, PendingGuildInvite } from "../core/records";

/** The user's answers to invitations into guilds. */
export interface Answers {
  /** Those that are being answered. */
  answering: ReadonlySet<Id>;
  /** Why the last answer was refused. */
  error: string | null;
  /** Resolves to whether the user is in the guild now. */
  accept: (inviteId: Id) => Promise<boolean>;
  decline: (inviteId: Id) => Promise<boolean>;
}

export interface Invitations {
  list: StoreApi<Reading<readonly PendingGuildInvite[]>>;
  answers: StoreApi<Answers>;
}

export function createInvitations(): Invitations {
  const list = createReading<readonly PendingGuildInvite[]>({
    initial: [],
    // The id comes after the spread, so it replaces one that the record already has. Answers, busy
    // marks and removal all go by this id; it is 0 where inviteIdOf finds none.
    read: async () =>
      listOf(await getPendingGuildInvites()).map((invite) => ({
        ...invite,
        id: inviteIdOf(invite) ?? 0,
      })),
    failure: "Не удалось загрузить приглашения.",
  });

  const answers = createStore<Answers>((set) => {
    const attemptOnce = attemptsByKey<Id>({
      showRunning: (answering) => set({ answering }),
      showError: (error) => set({ error }),
    });

    async function answer(
      inviteId: Id,
      send: (inviteId: Id) => Promise<void>,
      failure: string,
    ): Promise<boolean> {
      const isDone = await attemptOnce(inviteId, () => removeOnce(() => send(inviteId)), {
        failure,
        // Runs only for an answer that went through. With 4, 7 and 9 in the list, an answer to 7
        // leaves 4 and 9.
        take: () =>
          list.getState().change((invites) => invites.filter(({ id }) => id !== inviteId)),
      });
      // Anything but true counts as not done, so callers get a plain boolean.
      return isDone === true;
    }

    return {
      answering: new Set(),
      error: null,
      accept: (id) => answer(id, acceptGuildInvite, "Не удалось принять приглашение."),
      decline: (id) => answer(id, rejectGuildInvite, "Не удалось отклонить приглашение."),
    };
  });
  return { list, answers };
}
