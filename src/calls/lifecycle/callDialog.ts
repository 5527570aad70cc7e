import { getDialogParticipants, isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { Dialog, Id } from "../../core/records";
import type { CallBase } from "./callBase";

/** Keeps what is known of the call's dialog: its people and its name, and what is told in its room. */
export function followCallDialog(call: CallBase): void {
  const { store, media, dependencies, ownId, follow } = call;

  function strangers(): Id[] {
    const { callState, dialog } = store.getState();
    if (callState.status !== "connected" || !dialog) return [];
    const known = new Set([ownId(), ...getDialogParticipants(dialog).map(({ id }) => toId(id))]);
    return media.getState().users.filter((id) => !known.has(id));
  }

  /** Not while the call rings here: the invitation has read the dialog. */
  function dialogInUse(): Id | null {
    const { status, dialogId } = store.getState().callState;
    return status === "incoming" ? null : dialogId;
  }

  async function readDialog(dialogId: Id): Promise<void> {
    const isMine = call.holdCall();
    try {
      const dialog = await dependencies.getDialog(dialogId, { force: true });
      if (dialog && isMine()) store.setState({ dialog });
    } catch {
      // The call goes on with the names that are known.
    }
  }

  // A group may have another name and other people than in its last call, and somebody may be added to a running one.
  follow(
    () => [dialogInUse(), strangers().join()],
    (dialogId) => {
      if (dialogId !== null) void readDialog(dialogId);
    },
  );
  follow(
    () => [store.getState().dialog, ownId()],
    (dialog, userId) => store.setState({ callTitle: callTitleOf(dialog, userId) }),
  );
  // What the others do to the call is told there.
  follow(
    () => [store.getState().callState.dialogId],
    (dialogId) => (dialogId === null ? undefined : dependencies.rooms.getState().hold(dialogId)),
  );
}

/** What a call is called, after its dialog. */
function callTitleOf(dialog: Dialog | null, ownId: Id | null): string {
  if (!dialog) return "Звонок";
  if (isLikelyGroupDialog(dialog, ownId)) return dialog.name || "Групповой звонок";
  const other = getDialogParticipants(dialog).find(({ id }) => id !== ownId);
  return other ? formatDisplayName(other) : "Звонок";
}
