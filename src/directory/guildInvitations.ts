import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { acceptGuildInvite, getPendingGuildInvites, rejectGuildInvite } from "../core/api/invites";
import { refusalMessage } from "../core/api/refusal";
import { createServiceList } from "../core/api/serviceList";
import type { ServiceList } from "../core/api/serviceList";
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
  list: StoreApi<ServiceList<PendingGuildInvite>>;
  answers: StoreApi<Answers>;
}

export function createInvitations(): Invitations {
  const list = createServiceList(
    async () =>
      listOf(await getPendingGuildInvites()).map((invite) => ({
        ...invite,
        id: inviteIdOf(invite) ?? 0,
      })),
    "Не удалось загрузить приглашения.",
  );

  const answers = createStore<Answers>((set, get) => {
    function mark(inviteId: Id, isAnswering: boolean): void {
      const answering = new Set(get().answering);
      if (isAnswering) answering.add(inviteId);
      else answering.delete(inviteId);
      set({ answering });
    }

    async function answer(
      inviteId: Id,
      send: (inviteId: Id) => Promise<void>,
      failure: string,
    ): Promise<boolean> {
      if (get().answering.has(inviteId)) return false;
      mark(inviteId, true);
      try {
        await send(inviteId);
      } catch (refusal) {
        set({ error: refusalMessage(refusal) ?? failure });
        return false;
      } finally {
        mark(inviteId, false);
      }
      set({ error: null });
      list.setState(({ items }) => ({ items: items.filter(({ id }) => id !== inviteId) }));
      return true;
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
