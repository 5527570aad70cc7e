import { useEffect, useRef, useState } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { openDirectDialog } from "../../core/api/dialogs";
import { newestReply } from "../../core/api/newestReply";
import type { Id } from "../../core/records";
import { useOwnStep } from "../useOwnStep";

interface DirectDialog extends AttemptState {
  /**
   * Gives the id of the dialog with that person. Null: it could not be opened, which `error` says, one is being opened
   * already, or the user has gone elsewhere or pressed somebody else, and may not be taken away from there.
   */
  openDialog: (userId: Id) => Promise<Id | null>;
}

/** Of several people, each with a button of his own, the last one pressed is meant. */
const beginWaiting = newestReply();
const nobodyWaits = (): boolean => false;

/** For a view from which people can be written to or called. */
export function useDirectDialog(): DirectDialog {
  const [state, show] = useState<AttemptState>({ busy: false, error: null });
  const isBusy = useRef(false);
  const ownStep = useOwnStep();
  const isAwaited = useRef(nobodyWaits);
  useEffect(
    () => () => {
      isAwaited.current = nobodyWaits;
    },
    [ownStep],
  );

  async function openDialog(userId: Id): Promise<Id | null> {
    isAwaited.current = beginWaiting();
    if (isBusy.current) return null;
    isBusy.current = true;
    let dialogId: Id | null = null;
    await attempt(() => requestDialog(userId), {
      show,
      failure: "Не удалось открыть диалог.",
      take: (id) => (dialogId = id),
    });
    isBusy.current = false;
    return isAwaited.current() ? dialogId : null;
  }

  return { ...state, openDialog };
}

async function requestDialog(userId: Id): Promise<Id> {
  const dialogId = await openDirectDialog(userId);
  if (dialogId === null) throw new Error("The service has named no dialog.");
  return dialogId;
}
