import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { createTicket } from "../core/api/support";
import type { Id } from "../core/records";
import { keptForUser } from "../core/session/keptForUser";
import { storedRecord } from "../core/storedPreference";
import type { StoredPreference } from "../core/storedPreference";
import { withoutSent } from "../core/tickets/writtenAnswers";

interface Written {
  subject: string;
  message: string;
}

/** The form for a new ticket. */
export interface NewTicket extends AttemptState, Written {
  /** The last one was created, and there is no text for another yet. */
  isDone: boolean;
  write: (message: string) => void;
  create: () => Promise<void>;
}

/** Kept for the browser tab, as answers are: a reload doesn't cost it. */
const writtenTicket = (userId: Id | null): StoredPreference<Written> =>
  storedRecord({
    key: `newTicket:${userId ?? ""}`,
    parse(stored) {
      const { subject = "", message = "" } = (stored ?? {}) as Partial<Written>;
      return { subject: String(subject), message: String(message) };
    },
    storage: "session",
  });

/** Whoever comes back while it is being sent finds it so, and can't send it again. */
export const newTicketOf = keptForUser((session) =>
  createNewTicket(session.getState().user?.id ?? null),
);

export function createNewTicket(userId: Id | null): StoreApi<NewTicket> {
  const written = writtenTicket(userId);
  const store = createStore<NewTicket>((set, get) => ({
    ...written.read(),
    busy: false,
    error: null,
    isDone: false,
    write: (message) => set({ message, isDone: false }),
    async create() {
      const { subject, message, busy } = get();
      if (busy || !message.trim()) return;
      set({ isDone: false });
      await attempt(() => createTicket(subject, message), {
        show: set,
        failure: "Не удалось создать тикет.",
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
  store.subscribe(({ subject, message }) => written.write({ subject, message }));
  return store;
}
