import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { createTicket } from "../core/api/support";
import { withoutSent } from "../core/tickets/writtenAnswers";

/** The form for a new ticket. */
export interface NewTicket extends AttemptState {
  subject: string;
  message: string;
  /** The last one was created, and there is no text for another yet. */
  isDone: boolean;
  write: (message: string) => void;
  create: () => Promise<void>;
}

export function createNewTicket(onCreated: () => void): StoreApi<NewTicket> {
  return createStore<NewTicket>((set, get) => ({
    subject: "",
    message: "",
    busy: false,
    error: null,
    isDone: false,
    write: (message) => set({ message, isDone: false }),
    async create() {
      const { subject, message, busy } = get();
      if (busy || !message.trim()) return;
      await attempt(() => createTicket(subject, message), {
        show: set,
        failure: "Не удалось создать тикет.",
        take() {
          set({
            subject: withoutSent(get().subject, subject),
            message: withoutSent(get().message, message),
            isDone: true,
          });
          onCreated();
        },
      });
    },
  }));
}
