import { useState } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { openDirectDialog } from "../../core/api/dialogs";
import type { Id } from "../../core/records";
import { isRepeated } from "../pressGuard";
import { useAwaitedPress } from "../useAwaitedPress";

interface DirectDialog extends AttemptState {
  /**
   * Gives the id of the dialog with that person. Null: it could not be opened, which `error` says, the press only repeats
   * the one before, or the user has pressed something else or gone elsewhere, and may not be taken away from there.
   */
  openDialog: (userId: Id) => Promise<Id | null>;
}

/** For a view from which people can be written to or called. */
export function useDirectDialog(): DirectDialog {
  const [state, show] = useState<AttemptState>({ busy: false, error: null });
  const awaitAnswer = useAwaitedPress();

  async function openDialog(userId: Id): Promise<Id | null> {
    if (isRepeated()) return null;
    let dialogId: Id | null = null;
    await attempt(() => requestDialog(userId), {
      isCurrent: awaitAnswer(() => show(({ error }) => ({ busy: false, error }))),
      show,
      failure: "Не удалось открыть диалог.",
      take: (id) => (dialogId = id),
    });
    return dialogId;
  }

  return { ...state, openDialog };
}

async function requestDialog(userId: Id): Promise<Id> {
  const dialogId = await openDirectDialog(userId);
  if (dialogId === null) throw new Error("The service has named no dialog.");
  return dialogId;
}
