/*
 * Holds the text of a new ticket and sends it. The store is kept for the session and its text as a
 * draft for the user, so both outlast the form. create goes through attempt, which shows busy and
 * error in the store, and through addOnce, which is given the ticket list to compare with.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { addOnce } from "../core/api/listedOnce";
import { createTicket, ownTickets } from "../core/api/support";
import { keepDraft } from "../core/drafts";
import type { Id, SupportTicket } from "../core/records";
import { keptForUser } from "../core/session/keptForUser";
import { withoutSent } from "../core/withoutSent";

/** The form for a new ticket. */
export interface NewTicket extends AttemptState {
  subject: string;
  message: string;
  /** The last one was created, and there is no text for another yet. */
  isDone: boolean;
  write: (message: string) => void;
  create: () => Promise<void>;
}

/** Whoever comes back while it is being sent finds it so, and can't send it again. */
export const newTicketOf = keptForUser((session) =>
  createNewTicket(session.getState().user?.id ?? null),
);

export function createNewTicket(userId: Id | null): StoreApi<NewTicket> {
  const store = createStore<NewTicket>((set, get) => ({
    subject: "",
    message: "",
    busy: false,
    error: null,
    isDone: false,
    write: (message) => set({ message, isDone: false }),
    async create() {
      const { subject, message, busy } = get();
      // The store itself refuses a second sending or a blank message, whatever the button allows.
      if (busy || !message.trim()) return;
      // Text left over from the last sending can be sent without another write; without this
      // reset, listeners would miss the next step to true.
      set({ isDone: false });
      const addition = {
        add: () => createTicket(subject, message),
        list: ownTickets.list,
        isMeant: (ticket: SupportTicket) => ticket.subject.trim() === subject.trim(),
      };
      await attempt(() => addOnce(addition), {
        show: set,
        failure: "Не удалось создать тикет.",
        // Reads the fields anew, since the user may have typed on while the ticket was being sent.
        take() {
          set({
            subject: withoutSent(get().subject, subject),
            message: withoutSent(get().message, message),
            isDone: true,
          });
        },
      });
    },
  }));
  keepDraft(store, { userId, name: "newTicket", fields: ["subject", "message"] });
  return store;
}
