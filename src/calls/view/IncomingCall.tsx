/*
 * Draws the window of a call that rings and hands the user's answer back to the call store. One
 * selector takes all it needs from that store.
 */
import { callTypeLabel } from "../../core/dialogs/callTypeLabel";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { userImageOf } from "../../core/recordFields";
import { Avatar } from "../../ui/Avatar";
import { RingingWindow } from "../../voice/stage/RingingWindow";
import { useDmCall } from "../dmCallContext";

export function IncomingCall() {
  // The offer itself names the caller first; without it he is looked up among the dialog's
  // participants by the id in the call state.
  const { caller, title, callType, accept, reject } = useDmCall((call) => ({
    caller:
      call.incomingOffer?.fromUser ??
      getDialogParticipants(call.dialog).find(({ id }) => id === call.callState.fromUserId),
    title: call.dialog ? call.callTitle : "Входящий звонок",
    callType: call.incomingOffer?.callType,
    accept: call.acceptIncomingCall,
    reject: call.rejectIncomingCall,
  }));
  // With no caller found, the title stands in for his name and the avatar gets no image.
  const name = caller ? formatDisplayName(caller) : title;
  return (
    <RingingWindow
      title="Входящий вызов"
      face={<Avatar image={caller && userImageOf(caller)} name={name} />}
      name={name}
      note={callTypeLabel(callType)}
      onAccept={() => void accept()}
      onReject={reject}
    />
  );
}
