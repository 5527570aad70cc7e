/*
 * Offers a hidden file input behind a visible paperclip: pressing the button clicks the input
 * through the ref, and the chosen files go to the composer's attach. While something uploads, or
 * without the right to write, the button is disabled.
 */
import { useRef } from "react";
import { Paperclip } from "lucide-react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { useChat } from "../chatContext";

export function AttachButton() {
  const inputRef = useRef<HTMLInputElement>(null);
  const { kind, composer } = useChat();
  const uploading = useStore(composer, (state) => state.uploading.length > 0);
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  return (
    <>
      <input
        ref={inputRef}
        type="file"
        hidden
        multiple={kind.files.max > 1}
        onChange={({ target }) => {
          // The list is copied into an array first, because clearing the value below also empties
          // the input's own FileList.
          void composer.getState().attach([...(target.files ?? [])]);
          // Choosing the same file again is a new choice.
          target.value = "";
        }}
      />
      <IconButton
        icon={Paperclip}
        size={20}
        label={kind.files.attachTitle}
        aria-busy={uploading}
        disabled={uploading || !canWrite}
        onClick={() => inputRef.current?.click()}
      />
    </>
  );
}
