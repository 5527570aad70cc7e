/*
 * Shows an incoming call in the desktop shell's own window and brings the answer back into the
 * call. An offer is shown once its dialog is loaded, and desktopCallPromptKey marks in the store
 * that the shell has taken over, which keeps the page from ringing. When the offer goes or
 * changes, the window is taken down. Answers come through onAction, which passes on those that fit
 * the call now ringing.
 */
import { askShell, desktopShell } from "../../core/desktopShell";
import type { CallPromptAction } from "../../core/desktopShell";
import { callTypeLabel } from "../../core/dialogs/callTypeLabel";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { toId, userImageOf } from "../../core/recordFields";
import { toText } from "../../core/toText";
import type { DmCallOffer } from "../dmCallOffer";
import type { CallBase } from "../lifecycle/callBase";

/** In the desktop shell an incoming call has a window of its own, which the user sees in front of everything. */
export function followDesktopPrompt(call: CallBase): void {
  const { store, follow } = call;

  async function showDesktopCallPrompt(offer: DmCallOffer): Promise<void> {
    const shell = desktopShell();
    // One that could not be taken down again would stand there after the call.
    if (!shell?.showCallPrompt || !shell.hideCallPrompt) return;
    // Taken before the wait, so that afterwards it can be told whether the same call is still
    // held.
    const isMine = call.holdCall();
    const { dialogId, callId = null, fromUserId, callType } = offer;
    const people = getDialogParticipants(store.getState().dialog);
    const fromUser = offer.fromUser ?? people.find(({ id }) => id === fromUserId);
    // Before the question: from now on the page keeps still.
    store.setState({ desktopCallPromptKey: callId ?? dialogId });
    try {
      await shell.showCallPrompt({
        source: "dm-call",
        dialogId,
        callId,
        callType: callType ?? "audio",
        title: "Входящий звонок",
        name: fromUser ? formatDisplayName(fromUser) : "Входящий звонок",
        subtitle: callTypeLabel(callType),
        avatar: fromUser ? userImageOf(fromUser) : null,
      });
    } catch {
      // The shell couldn't show its window, so clearing the key lets the page ring after all. A
      // failure that arrives late must not clear the key of a following call.
      if (isMine()) store.setState({ desktopCallPromptKey: null });
    }
  }

  /** Without a dialog the caller may still be unknown. */
  const offerToShow = (): DmCallOffer | null => {
    // The dialog in the store may still be another one, and its participants would give the wrong
    // name.
    const { incomingOffer, dialog } = store.getState();
    return incomingOffer && dialog?.id === incomingOffer.dialogId ? incomingOffer : null;
  };
  // Followed by ids, so a new offer object for the same call doesn't open the window again.
  follow(
    () => [offerToShow()?.dialogId, offerToShow()?.callId],
    () => {
      const offer = offerToShow();
      if (!offer) return undefined;
      void showDesktopCallPrompt(offer);
      return () => {
        // A null key means that showing failed or the mark is already gone, so there is no window
        // to take down.
        if (store.getState().desktopCallPromptKey === null) return;
        store.setState({ desktopCallPromptKey: null });
        void askShell((shell) => shell.hideCallPrompt?.());
      };
    },
  );

  function onAction({ action, source, callId, dialogId }: CallPromptAction): void {
    const { callState, acceptIncomingCall, rejectIncomingCall } = store.getState();
    // Ids are compared when both sides have one; an action without a callId may still be meant for
    // this call.
    const isOtherCall = callId && callState.callId && toText(callId) !== callState.callId;
    const isElsewhere = dialogId != null && toId(dialogId) !== callState.dialogId;
    // With call "theirs" ringing in dialog 5, an action for "another" or for dialog 6 is dropped.
    // So is a late press, once the status is no longer "incoming".
    if (source !== "dm-call" || isOtherCall || isElsewhere || callState.status !== "incoming") {
      return;
    }
    if (action === "accept") void acceptIncomingCall();
    else if (action === "reject") rejectIncomingCall();
  }
  const endActions = desktopShell()?.onCallAction?.(onAction);
  // A shell without onCallAction gives nothing to end.
  if (endActions) call.onClose(endActions);
}
