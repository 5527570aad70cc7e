import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getDialogReadState } from "../../../core/api/dialogs";
import type { EventSource } from "../../../core/gateway/listenTo";
import { listenTo } from "../../../core/gateway/listenTo";
import { toId } from "../../../core/recordFields";
import type { Id, Time } from "../../../core/records";
import { timeOf } from "../../../messages/feed/messageOrder";

/** How far people have read the open dialog. */
export interface ReadMarks {
  /** User id to the time when he looked into it last. */
  readAt: ReadonlyMap<Id, Time>;
  /** Follows one dialog until the result is called. */
  follow: (dialogId: Id) => () => void;
}

interface ReadEvent {
  userId?: Id | null;
  lastReadAt?: Time | null;
}

export function createReadMarks(gateway: EventSource): StoreApi<ReadMarks> {
  return createStore<ReadMarks>((set, get) => {
    /** What is read may be older than what the room has told in the meantime. */
    function note(userId: unknown, at: Time | null | undefined): void {
      const id = toId(userId);
      const { readAt } = get();
      if (id === null || !at || timeOf(at) <= timeOf(readAt.get(id))) return;
      set({ readAt: new Map(readAt).set(id, at) });
    }

    return {
      readAt: new Map(),
      follow(dialogId) {
        let isOpen = true;
        async function read(): Promise<void> {
          try {
            const rows = await getDialogReadState(dialogId);
            if (isOpen) rows.forEach(({ user, lastReadAt }) => note(user?.id, lastReadAt));
          } catch {
            // The messages pass for unread until the next mark or connection tells more.
          }
        }
        const endListening = listenTo(gateway, {
          [`dm:${dialogId}:read`]: (event?: ReadEvent) => note(event?.userId, event?.lastReadAt),
          // Marks that were set during a cut have reached nobody.
          connect: () => void read(),
        });
        void read();
        return () => {
          isOpen = false;
          endListening();
          set({ readAt: new Map() });
        };
      },
    };
  });
}
