import { useEffect, useRef, useState } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { openDirectDialog } from "../../core/api/dialogs";
import type { Id } from "../../core/records";

interface DirectDialog extends AttemptState {
  /**
   * Gives the id of the dialog with that person. Null: it could not be opened, which `error` says, one is
   * being opened already, or the view has gone and nobody may be taken to another page any more.
   */
  openDialog: (userId: Id) => Promise<Id | null>;
}

/** For a view from which people can be written to or called. */
export function useDirectDialog(): DirectDialog {
  const [state, show] = useState<AttemptState>({ busy: false, error: null });
  const isSeen = useRef(false);
  const isBusy = useRef(false);
  useEffect(() => {
    isSeen.current = true;
    return () => {
      isSeen.current = false;
    };
  }, []);

  async function openDialog(userId: Id): Promise<Id | null> {
    if (isBusy.current) return null;
    isBusy.current = true;
    let dialogId: Id | null = null;
    await attempt(() => requestDialog(userId), {
      isCurrent: () => isSeen.current,
      show,
      failure: "Не удалось открыть диалог.",
      take: (id) => (dialogId = id),
    });
    isBusy.current = false;
    return dialogId;
  }

  return { ...state, openDialog };
}

async function requestDialog(userId: Id): Promise<Id> {
  const dialogId = await openDirectDialog(userId);
  if (dialogId === null) throw new Error("The service has named no dialog.");
  return dialogId;
}
