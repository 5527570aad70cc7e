import { Phone, PhoneOff } from "lucide-react";
import { useId } from "react";
import type { ReactNode } from "react";
import { Modal } from "../../ui/Modal";
import "./RingingWindow.css";

interface Props {
  title: string;
  /** Whoever calls, as a picture. */
  face: ReactNode;
  name: string;
  note: string;
  onAccept: () => void;
  onReject: () => void;
}

/** Asks for an answer wherever the user is: to a call, and to an invitation into a server's voice room. */
export function RingingWindow({ title, face, name, note, onAccept, onReject }: Props) {
  const id = useId();
  return (
    // Only an answer closes it.
    <Modal
      className="ringing-window"
      labelledBy={`${id}title ${id}name`}
      closeOnEscape={false}
      closeOnPress={false}
      comesByItself
      onClose={() => {}}
    >
      <h2 id={`${id}title`} className="caption">
        {title}
      </h2>
      {face}
      <div>
        <p id={`${id}name`} className="ringing-window-name truncate">
          {name}
        </p>
        <p className="muted truncate">{note}</p>
      </div>
      <div className="modal-actions">
        <button type="button" className="btn-ghost" onClick={onReject}>
          <PhoneOff aria-hidden size={18} strokeWidth={1.75} />
          Отклонить
        </button>
        <button type="button" className="btn" onClick={onAccept}>
          <Phone aria-hidden size={18} strokeWidth={1.75} />
          Принять
        </button>
      </div>
    </Modal>
  );
}
