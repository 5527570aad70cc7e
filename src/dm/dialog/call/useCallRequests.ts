/*
 * Lets a call steer the page of its dialog: hide or show the messages, and open the window for
 * adding people. The requests come through followCallRequests for as long as the page shows this
 * dialog.
 */
import { useEffectEvent, useLayoutEffect, useState } from "react";
import { useDmCall } from "../../../calls/dmCallContext";
import { followCallRequests } from "../../../core/dialogs/callHost";
import { canInviteGroupParticipants } from "../../../core/dialogs/dialogRights";
import type { Id } from "../../../core/records";
import { useDialogPage } from "../dialogPageContext";
import { useOpenDialog } from "../useOpenDialog";
import { useDialogCall } from "./useDialogCall";

/** Does what a call asks of its page; true while the messages make room for it. */
export function useCallRequests(dialogId: Id): boolean {
  const { dialog, userId, isGroup, peer } = useOpenDialog();
  const { begin } = useDialogPage().group.getState();
  const { isActive } = useDialogCall(dialogId);
  const isIdle = useDmCall(({ callState }) => callState.status === "idle");
  /** The dialog whose messages are hidden. */
  const [hiddenId, setHiddenId] = useState<Id | null>(null);
  // Set while rendering, so React renders again at once and the messages return as soon as the
  // call is over. The null check keeps this from looping.
  if (isIdle && hiddenId !== null) setHiddenId(null);

  const setChatHidden = useEffectEvent((isHidden: boolean) =>
    setHiddenId(isHidden ? dialogId : null),
  );
  // Ignored unless the call is in this dialog. A group also needs the right to invite, and a
  // dialog of two needs a known peer.
  const addParticipants = useEffectEvent(() => {
    if (!isActive) return;
    if (isGroup && canInviteGroupParticipants(dialog, userId)) begin({ about: "newcomers" });
    else if (!isGroup && peer) begin({ about: "call" });
  });
  // Effect events read the latest props and state, so dialogId is the only dependency and a
  // changed record doesn't renew the subscription.
  useLayoutEffect(
    () =>
      followCallRequests(dialogId, {
        setChatHidden: (isHidden) => setChatHidden(isHidden),
        addParticipants: () => addParticipants(),
      }),
    [dialogId],
  );
  // Compared by id, so another dialog shows its messages even before the state is reset.
  return hiddenId === dialogId;
}
