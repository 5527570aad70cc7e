import { Phone, PhoneOff } from "lucide-react";
import { useId } from "react";
import { callTypeLabel } from "../../core/dialogs/callTypeLabel";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { userImageOf } from "../../core/recordFields";
import { Avatar } from "../../ui/Avatar";
import { Modal } from "../../ui/Modal";
import { useDmCall } from "../DmCallProvider";
import "./IncomingCall.css";

/** Asks for an answer wherever the user is. */
export function IncomingCall() {
  const titleId = useId();
  const { caller, title, callType, accept, reject } = useDmCall((call) => ({
    caller:
      call.incomingOffer?.fromUser ??
      getDialogParticipants(call.dialog).find(({ id }) => id === call.callState.fromUserId),
    title: call.dialog ? call.callTitle : "Входящий звонок",
    callType: call.incomingOffer?.callType,
    accept: call.acceptIncomingCall,
    reject: call.rejectIncomingCall,
  }));
  const name = caller ? formatDisplayName(caller) : title;
  return (
    // Only an answer closes it.
    <Modal
      className="incoming-call"
      labelledBy={titleId}
      closeOnEscape={false}
      closeOnPress={false}
      onClose={() => {}}
    >
      <h2 id={titleId} className="caption">
        Входящий вызов
      </h2>
      <Avatar image={caller && userImageOf(caller)} name={name} />
      <div>
        <p className="incoming-call-name truncate">{name}</p>
        <p className="muted">{callTypeLabel(callType)}</p>
      </div>
      <div className="modal-actions">
        <button type="button" className="btn-ghost" onClick={reject}>
          <PhoneOff aria-hidden size={18} strokeWidth={1.75} />
          Отклонить
        </button>
        <button type="button" className="btn" onClick={() => void accept()}>
          <Phone aria-hidden size={18} strokeWidth={1.75} />
          Принять
        </button>
      </div>
    </Modal>
  );
}
