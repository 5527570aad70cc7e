/*
 * Finds the group calls that the user could join, and joins one. groupDialogsOf narrows the
 * dialogs down, groupCallsOf matches them with the voice states by dialog id, and enterGroupCall
 * turns such a match into an accepted call.
 */
import type { DmCallContextValue } from "../../calls/dmCallStore";
import { buildGroupDialogTitle, isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import type { DialogVoiceState } from "../../core/dialogs/dialogVoiceState";
import type { Dialog, Id } from "../../core/records";

/** A call of a group that goes on without the user. */
export interface GroupCall {
  dialogId: Id;
  callId: string;
  title: string;
  /** Who is in it. */
  userIds: readonly Id[];
}

export function groupDialogsOf(dialogs: readonly Dialog[], userId: Id | null): Dialog[] {
  return dialogs.filter((dialog) => isLikelyGroupDialog(dialog, userId));
}

export function groupCallsOf(
  groups: readonly Dialog[],
  voiceStates: ReadonlyMap<Id, DialogVoiceState>,
  userId: Id | null,
): GroupCall[] {
  return groups.flatMap((dialog) => {
    // A dialog without a voice state gets the same values as one without a call, and drops out
    // below.
    const { callId = null, userIds = [] } = voiceStates.get(dialog.id) ?? {};
    if (callId === null || userIds.length === 0 || userIds.some((id) => id === userId)) return [];
    return [{ dialogId: dialog.id, callId, title: buildGroupDialogTitle(dialog), userIds }];
  });
}

/** Enters the call, unless the user talks already. */
export function enterGroupCall(
  { dialogId, callId, userIds }: GroupCall,
  {
    callState,
    incomingOffer,
    acceptIncomingCall,
  }: Pick<DmCallContextValue, "callState" | "incomingOffer" | "acceptIncomingCall">,
): void {
  // A call already ringing from this dialog is answered with its own offer. A ring from another
  // dialog, or a running call, meets neither branch, and nothing happens.
  if (callState.status === "incoming" && callState.dialogId === dialogId) {
    void acceptIncomingCall(incomingOffer);
  } else if (callState.status === "idle") {
    // groupCallsOf lets no empty userIds through, so there is a first one: [4, 3] gives fromUserId
    // 4.
    void acceptIncomingCall({ dialogId, callId, callType: "audio", fromUserId: userIds[0]! });
  }
}
