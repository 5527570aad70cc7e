import { Modal } from "../ui/Modal";

/** Why the account can't be used; stands below the title bar, so that the window can still be closed. */
export function BlockedModal({ message, onClose }: { message: string; onClose: () => void }) {
  return (
    <Modal
      title="Учётная запись заблокирована"
      className="blocked-modal always-dark"
      closeButton={false}
      onClose={onClose}
    >
      <p className="muted">{message}</p>
      <button type="button" className="btn btn-wide" onClick={onClose}>
        Понятно
      </button>
    </Modal>
  );
}
