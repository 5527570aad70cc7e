/*
 * Gathers the user's call state, his id and the dialog's voice state into one set of facts, and
 * lets the functions of callStep judge them. The flags it returns and the action of start rest on
 * the same facts, so what a button shows matches what it does.
 */
import { useDmCall } from "../../../calls/dmCallContext";
import type { DmCallType } from "../../../calls/dmCallState";
import { useDialogRooms } from "../../../core/dialogs/DialogRoomsProvider";
import type { Id } from "../../../core/records";
import { useAuth } from "../../../core/session/AuthProvider";
import { callStep, isDialogCallActive, joinableCall } from "./callStep";

/** The call of one dialog, as its page shows it. */
export function useDialogCall(dialogId: Id) {
  const call = useDmCall((value) => ({
    callState: value.callState,
    startOutgoingCall: value.startOutgoingCall,
    acceptIncomingCall: value.acceptIncomingCall,
    switchMedia: value.switchMedia,
  }));
  const userId = useAuth((auth) => auth.user?.id ?? null);
  const voice = useDialogRooms(({ voiceStates }) => voiceStates.get(dialogId));
  const facts = { dialogId, userId, callState: call.callState, voice };
  const joinable = joinableCall(facts);

  function start(type: DmCallType): void {
    // Decided at the press: join the others' running call, change media in one's own call here, or
    // place a new call.
    const next = callStep(facts, type);
    if (next.step === "join") void call.acceptIncomingCall(next.offer);
    else if (next.step === "switch") void call.switchMedia(type);
    else void call.startOutgoingCall(type, dialogId);
  }

  return {
    isActive: isDialogCallActive(facts),
    /** The others who talk without the user. */
    joinableUserIds: joinable?.userIds ?? [],
    start,
  };
}
