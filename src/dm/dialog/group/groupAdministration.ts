import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../../core/api/attempt";
import type { AttemptState } from "../../../core/api/attempt";
import { createGroupDialog } from "../../../core/api/dialogs";
import {
  addGroupParticipants,
  removeGroupParticipant,
  updateGroupDialog,
} from "../../../core/api/groupDialogs";
import { newestReply } from "../../../core/api/newestReply";
import type { Dialog, Id, UserSummary } from "../../../core/records";
import type { DialogList } from "../../list/dialogList";
import { settingsOf, settingsToSend } from "./groupSettings";
import type { GroupEdits } from "./groupSettings";

/** What is being done to a group, each in a window of its own. */
type GroupTask =
  | { readonly about: "settings" | "newcomers" | "call" }
  | { readonly about: "removal"; readonly user: UserSummary };

export interface GroupAdministration extends AttemptState {
  task: GroupTask | null;
  /** What was changed in the editor and not saved; the rest follows the group's record. */
  edits: GroupEdits;
  begin: (task: GroupTask) => void;
  /** Whoever closes a window hears no more of its request. */
  close: () => void;
  openEditor: (dialog: Dialog) => void;
  edit: (edits: GroupEdits) => void;
  save: (dialog: Dialog, isOwner: boolean) => Promise<void>;
  add: (dialogId: Id, participantIds: readonly Id[]) => Promise<void>;
  remove: (dialogId: Id, userId: Id) => Promise<void>;
  /** Makes the group into which a call of two moves. Null when there is none to go to. */
  createForCall: (peerId: Id, invitedIds: readonly Id[]) => Promise<Id | null>;
}

const NOTHING: Pick<GroupAdministration, "task" | "busy" | "error"> = {
  task: null,
  busy: false,
  error: null,
};

export function createGroupAdministration(dialogs: {
  getState(): Pick<DialogList, "put" | "reload">;
}): StoreApi<GroupAdministration> {
  const beginRequest = newestReply();
  /** The settings on which the edits are based. */
  let base = "";

  return createStore<GroupAdministration>((set, get) => {
    /** The group changes for all views also when its window was closed before the answer. */
    async function change(request: () => Promise<Dialog | null>, failure: string): Promise<void> {
      const changeGroup = async (): Promise<void> => {
        const dialog = await request();
        if (dialog?.id) dialogs.getState().put(dialog);
        else dialogs.getState().reload();
      };
      const isCurrent = beginRequest();
      await attempt(changeGroup, { isCurrent, show: set, failure, take: () => set(NOTHING) });
    }

    function begin(task: GroupTask): void {
      beginRequest();
      set({ ...NOTHING, task });
    }

    return {
      ...NOTHING,
      edits: {},
      begin,
      close() {
        beginRequest();
        set(NOTHING);
      },
      openEditor(dialog) {
        const settings = JSON.stringify([dialog.id, settingsOf(dialog)]);
        // What was given up shows again, unless the group has changed since.
        if (settings !== base) set({ edits: {} });
        base = settings;
        begin({ about: "settings" });
      },
      edit: (edits) => set({ edits: { ...get().edits, ...edits } }),
      async save(dialog, isOwner) {
        const settings = settingsToSend(dialog, get().edits, isOwner);
        await change(() => updateGroupDialog(dialog.id, settings), "Не удалось изменить название.");
      },
      add: (dialogId, participantIds) =>
        change(
          () => addGroupParticipants(dialogId, participantIds),
          "Не удалось добавить участников.",
        ),
      remove: (dialogId, userId) =>
        change(
          () => removeGroupParticipant(dialogId, userId),
          "Не удалось исключить участника из группы.",
        ),
      async createForCall(peerId, invitedIds) {
        const participantIds = [...new Set([peerId, ...invitedIds])];
        if (participantIds.length < 2) {
          set({ error: "Выберите участника для группового звонка." });
          return null;
        }
        let groupId: Id | null = null;
        await attempt(() => createGroupDialog(participantIds, { forceNew: true }), {
          isCurrent: beginRequest(),
          show: set,
          failure: "Не удалось создать групповой звонок.",
          take(group) {
            dialogs.getState().put(group);
            groupId = group.id;
            set(NOTHING);
          },
        });
        return groupId;
      },
    };
  });
}
