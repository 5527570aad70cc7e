import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { createGroupDialog } from "../../core/api/dialogs";
import { newestReply } from "../../core/api/newestReply";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { Id } from "../../core/records";
import type { DialogList } from "../list/dialogList";

/** The window that makes a group. */
export interface NewGroup extends AttemptState {
  isOpen: boolean;
  open: () => void;
  /** Whoever closes it is led nowhere any more. */
  close: () => void;
  /** Gives the group's id, and null when there is none to go to. */
  create: (participantIds: readonly Id[]) => Promise<Id | null>;
}

const ASKS_NOTHING: AttemptState = { busy: false, error: null };

export function createNewGroup(dialogs: {
  getState(): Pick<DialogList, "put">;
}): StoreApi<NewGroup> {
  const begin = newestReply();
  return createStore<NewGroup>((set) => ({
    ...ASKS_NOTHING,
    isOpen: false,
    open: () => set({ ...ASKS_NOTHING, isOpen: true }),
    close() {
      begin();
      set({ ...ASKS_NOTHING, isOpen: false });
    },
    async create(participantIds) {
      let groupId: Id | null = null;
      await attempt(() => createGroupDialog(participantIds), {
        isCurrent: begin(),
        show: set,
        failure: "Не удалось создать групповой чат.",
        // Of the same people there is one group: asked again, the service answers with it.
        silence: SERVICE_SILENT,
        take(group) {
          dialogs.getState().put(group);
          groupId = group.id;
          set({ isOpen: false });
        },
      });
      return groupId;
    },
  }));
}
