import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { CallBase } from "./callBase";

/**
 * Reads the call's dialog anew: at the beginning, since a group may have another name and other people than in its
 * last call, and for whoever was added while the call runs.
 */
export function followNewcomers({
  store,
  media,
  dependencies,
  ownId,
  follow,
  holdCall,
}: CallBase): void {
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
    const isMine = holdCall();
    try {
      const dialog = await dependencies.getDialog(dialogId, { force: true });
      if (dialog && isMine()) store.setState({ dialog });
    } catch {
      // The call goes on with the names that are known.
    }
  }

  follow(
    () => [dialogInUse(), strangers().join()],
    () => {
      const dialogId = dialogInUse();
      if (dialogId !== null) void readDialog(dialogId);
    },
  );
}
