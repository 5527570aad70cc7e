import { Paperclip, X } from "lucide-react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { pressOnce } from "../../ui/pressOnce";
import { useChat } from "../chatContext";

/** The files that go with the next message, and whether another is on its way. */
export function ComposerFiles() {
  const { kind, composer } = useChat();
  const files = useStore(composer, ({ pendingFiles }) => pendingFiles);
  const uploading = useStore(composer, (state) => state.uploading);
  const cancelUpload = useStore(composer, (state) => state.cancelUpload);
  if (files.length === 0 && !uploading) return null;
  return (
    <div className="composer-files">
      {files.map(({ key, name }) => (
        <div key={key} className="composer-file">
          <Paperclip aria-hidden size={14} strokeWidth={1.75} />
          <span className="truncate">{name}</span>
          <IconButton
            icon={X}
            label={kind.files.removeTitle}
            {...pressOnce(() => composer.getState().removeFile(key))}
          />
        </div>
      ))}
      {uploading && (
        <div className="composer-file">
          <LoadingIndicator inline size="sm" label="Загружаем вложение..." />
          <IconButton icon={X} label="Отменить загрузку" onClick={cancelUpload} />
        </div>
      )}
    </div>
  );
}
