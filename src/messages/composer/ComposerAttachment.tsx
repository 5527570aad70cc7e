/*
 * Shows the one pending attachment of the guild page's composer, with a button that clears it, and
 * renders nothing when there is none. An empty or absent original name is replaced by one taken
 * from the file's URL.
 */
import { Paperclip, X } from "lucide-react";
import { useStore } from "zustand";
import { getAttachmentName } from "../attachments";
import { useGuildPage } from "../../guild/page/guildPageContext";

/** The file that goes with the next message. */
export function ComposerAttachment() {
  const { composer } = useGuildPage();
  const file = useStore(composer, ({ pendingAttachment }) => pendingAttachment);
  if (!file) return null;
  return (
    <div className="composer-attachment">
      <Paperclip aria-hidden size={14} strokeWidth={1.75} />
      <span className="truncate">{file.originalName || getAttachmentName(file.fileUrl)}</span>
      <button
        type="button"
        className="btn-icon"
        title="Убрать файл"
        onClick={composer.getState().clearPendingAttachment}
      >
        <X aria-hidden size={14} strokeWidth={1.75} />
      </button>
    </div>
  );
}
