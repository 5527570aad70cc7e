import { createGroupDialog, getDialogById, getDialogsPage } from "../../../core/api/dialogs";
import { addGroupParticipants, removeGroupParticipant } from "../../../core/api/groupDialogs";
import { createOnce } from "../../../core/api/listedOnce";
import { sendOnce } from "../../../core/api/sendOnce";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { toIds } from "../../../core/recordFields";
import type { Dialog, Id } from "../../../core/records";

/**
 * What is done to the people of a group. When an answer gets lost, the group itself tells whether it was done:
 * a second try would be refused, or would make a second group.
 */

const peopleIn = (dialog: Dialog | null): Id[] => toIds(getDialogParticipants(dialog));

export function addToGroup(dialogId: Id, userIds: readonly Id[]): Promise<Dialog | null> {
  return sendOnce({
    send: () => addGroupParticipants(dialogId, userIds),
    async isDone() {
      const present = peopleIn(await getDialogById(dialogId, { force: true }));
      return userIds.every((id) => present.includes(id));
    },
  });
}

export function removeFromGroup(dialogId: Id, userId: Id): Promise<Dialog | null> {
  return sendOnce({
    send: () => removeGroupParticipant(dialogId, userId),
    isDone: async () => !peopleIn(await getDialogById(dialogId, { force: true })).includes(userId),
  });
}

/** A new group, also where there is one of the same people. */
export function createAnotherGroup(
  userIds: readonly Id[],
  known: readonly Dialog[],
): Promise<Dialog> {
  return createOnce({
    create: () => createGroupDialog(userIds, { forceNew: true }),
    list: async () => (await getDialogsPage({ force: true })).items,
    known,
    isMeant(dialog) {
      const people = peopleIn(dialog);
      const isOfThese = userIds.every((id) => people.includes(id));
      return dialog.isGroup && isOfThese && people.length === userIds.length + 1;
    },
  });
}
