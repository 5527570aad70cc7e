/*
 * Renders two lists in one strip: finished files from pendingFiles, then running uploads. Removing
 * a finished file goes through the composer by its key, whereas an upload carries its own cancel
 * function. Both rows share leaveFocusToField as their ref and wrap their button's action in
 * pressOnce.
 */
import { Paperclip, X } from "lucide-react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { pressOnce } from "../../ui/pressOnce";
import { useChat } from "../chatContext";
import { leaveFocusToField } from "../leaveFocusToField";

/** The files that go with the next message, and those on their way. */
export function ComposerFiles() {
  const { kind, composer } = useChat();
  const files = useStore(composer, ({ pendingFiles }) => pendingFiles);
  const uploading = useStore(composer, (state) => state.uploading);
  // An upload alone is enough to show the strip, so it can be cancelled before any file is ready.
  if (files.length + uploading.length === 0) return null;
  return (
    <div className="composer-files">
      {files.map(({ key, name }) => (
        <div key={key} ref={leaveFocusToField} className="composer-file">
          <Paperclip aria-hidden size={14} strokeWidth={1.75} />
          <span className="truncate">{name}</span>
          <IconButton
            icon={X}
            label={kind.files.removeTitle}
            {...pressOnce(() => composer.getState().removeFile(key))}
          />
        </div>
      ))}
      {uploading.map(({ key, label, cancel }) => (
        <div key={key} ref={leaveFocusToField} className="composer-file">
          <LoadingIndicator inline size="sm" label={label} />
          <IconButton icon={X} label="Отменить загрузку" {...pressOnce(cancel)} />
        </div>
      ))}
    </div>
  );
}
