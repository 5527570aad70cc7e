import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { CallBase } from "./callBase";

/** Whoever was added to the dialog while the call runs has a name and a face as well. */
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

  async function readDialog(dialogId: Id): Promise<void> {
    const isMine = holdCall();
    try {
      const dialog = await dependencies.getDialog(dialogId, { force: true });
      if (dialog && isMine()) store.setState({ dialog });
    } catch {
      // He talks without a name, until the next one comes.
    }
  }

  follow(
    () => [strangers().join()],
    () => {
      const { dialogId } = store.getState().callState;
      if (dialogId !== null && strangers().length > 0) void readDialog(dialogId);
    },
  );
}
