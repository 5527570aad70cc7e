/*
 * Holds the form of a complaint and sends it. The fields and the progress of the attempt share one
 * store, so attempt can write busy and error with the same set that the inputs' changes go
 * through.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../../core/api/attempt";
import type { AttemptState } from "../../../core/api/attempt";
import { reportMessage } from "../../../core/api/reports";
import { keepDraft } from "../../../core/drafts";
import { authorOf } from "../../../core/recordFields";
import type { Id, Message, MessageReport } from "../../../core/records";
import { withoutSent } from "../../../core/withoutSent";

/** What is written to the staff about somebody's message. */
export interface Report extends AttemptState {
  reason: MessageReport["reason"];
  description: string;
  /** Resolves to whether the service has it. */
  send: () => Promise<boolean>;
}

export function createReport(message: Message, userId: Id | null): StoreApi<Report> {
  const store = createStore<Report>((set, get) => ({
    reason: "abuse",
    description: "",
    busy: false,
    error: null,
    async send() {
      const author = authorOf(message);
      // Without an author there is nobody to name as the target, so nothing is sent and no error
      // is set.
      if (!author) return false;
      const { reason, description } = get();
      const report = { messageId: message.id, reason, description, targetUserId: author.id };
      return attempt(() => reportMessage(report), {
        show: set,
        failure: "Не удалось отправить жалобу.",
        // The text may have changed while the request ran: get() reads it as it is now, while
        // description is what was sent, and withoutSent receives both.
        take: () =>
          set({ reason: "abuse", description: withoutSent(get().description, description) }),
      });
    },
  }));
  // The draft is named by the message, as in report:7, so texts about two messages do not mix. The
  // reason is not among its fields.
  keepDraft(store, { userId, name: `report:${message.id}`, fields: ["description"] });
  return store;
}
