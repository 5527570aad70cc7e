import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../../core/api/attempt";
import type { AttemptState } from "../../../core/api/attempt";
import { updateGroupDialog } from "../../../core/api/groupDialogs";
import type { GroupSettings } from "../../../core/api/groupDialogs";
import { newestReply } from "../../../core/api/newestReply";
import { SERVICE_SILENT } from "../../../core/api/refusal";
import type { Dialog, Id, UserSummary } from "../../../core/records";
import { editsWithoutSent } from "../../../core/withoutSent";
import type { DialogList } from "../../list/dialogList";
import { addToGroup, createAnotherGroup, removeFromGroup } from "./groupRequests";
import { settingsOf, settingsToSend } from "./groupSettings";

/** What is being done to a group, each in a window of its own. */
type GroupTask =
  | { readonly about: "settings" | "newcomers" | "call" }
  | { readonly about: "removal"; readonly user: UserSummary };

export interface GroupAdministration extends AttemptState {
  task: GroupTask | null;
  /** What was changed in the editor and not saved; the rest follows the group's record. */
  edits: GroupSettings;
  begin: (task: GroupTask) => void;
  /** Whoever closes a window hears no more of its request. */
  close: () => void;
  openEditor: (dialog: Dialog) => void;
  edit: (edits: GroupSettings) => void;
  save: (dialogId: Id, isOwner: boolean) => Promise<void>;
  add: (dialogId: Id, participantIds: readonly Id[]) => Promise<void>;
  remove: (dialogId: Id, userId: Id) => Promise<void>;
  /** Makes the group into which a call of two moves. Null when there is none to go to. */
  createForCall: (peerId: Id, invitedIds: readonly Id[]) => Promise<Id | null>;
}

interface Change {
  failure: string;
  silence?: string;
  take?: () => void;
}

const NOTHING: Pick<GroupAdministration, "task" | "busy" | "error"> = {
  task: null,
  busy: false,
  error: null,
};

export function createGroupAdministration(dialogs: {
  getState(): Pick<DialogList, "dialogs" | "put" | "reload">;
}): StoreApi<GroupAdministration> {
  const beginRequest = newestReply();
  /** The settings on which the edits are based. */
  let base = "";

  return createStore<GroupAdministration>((set, get) => {
    /** The group changes for all views also when its window was closed before the answer. */
    async function change(
      request: () => Promise<Dialog | null>,
      { take = () => set(NOTHING), ...words }: Change,
    ): Promise<void> {
      const changeGroup = async (): Promise<void> => {
        const dialog = await request();
        if (dialog?.id) dialogs.getState().put(dialog);
        else dialogs.getState().reload();
      };
      await attempt(changeGroup, { isCurrent: beginRequest(), show: set, take, ...words });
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
      async save(dialogId, isOwner) {
        const sent = settingsToSend(get().edits, isOwner);
        if (Object.keys(sent).length === 0) {
          get().close();
          return;
        }
        await change(() => updateGroupDialog(dialogId, sent), {
          failure: "Не удалось изменить название.",
          silence: SERVICE_SILENT,
          take() {
            const edits = editsWithoutSent(get().edits, sent);
            // What was changed on its way is still to be saved.
            set(Object.keys(edits).length > 0 ? { edits } : { ...NOTHING, edits });
          },
        });
      },
      add: (dialogId, participantIds) =>
        change(() => addToGroup(dialogId, participantIds), {
          failure: "Не удалось добавить участников.",
        }),
      remove: (dialogId, userId) =>
        change(() => removeFromGroup(dialogId, userId), {
          failure: "Не удалось исключить участника из группы.",
        }),
      async createForCall(peerId, invitedIds) {
        const participantIds = [...new Set([peerId, ...invitedIds])];
        if (participantIds.length < 2) {
          set({ error: "Выберите участника для группового звонка." });
          return null;
        }
        let groupId: Id | null = null;
        const known = dialogs.getState().dialogs;
        await attempt(() => createAnotherGroup(participantIds, known), {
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
