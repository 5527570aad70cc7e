import { useMemo } from "react";
import { useParams } from "react-router";
import { getDirectDialogPeer, isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useDialogList } from "../dmPageContext";

/** The dialog that the address names. Its record is null until the service has told it. */
export function useOpenDialog() {
  const dialogId = toId(useParams().id);
  const userId = useAuth((auth) => auth.user?.id ?? null);
  const dialog = useDialogList((list) => list.dialogOf(dialogId));
  return useMemo(
    () => ({
      dialogId,
      userId,
      dialog,
      isGroup: isLikelyGroupDialog(dialog, userId),
      /** The other one of two. */
      peer: getDirectDialogPeer(dialog, userId),
    }),
    [dialogId, userId, dialog],
  );
}

/** For views of which there are many: drawn again only when it is another person. */
export function useOpenPeerId(): Id | null {
  const dialogId = toId(useParams().id);
  const userId = useAuth((auth) => auth.user?.id ?? null);
  return useDialogList((list) => toId(getDirectDialogPeer(list.dialogOf(dialogId), userId)?.id));
}
