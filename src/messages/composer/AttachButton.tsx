import { useRef } from "react";
import { Paperclip } from "lucide-react";
import { useStore } from "zustand";
import { useGuildPage } from "../../guild/page/guildPageContext";

export function AttachButton() {
  const inputRef = useRef<HTMLInputElement>(null);
  const { composer, gates } = useGuildPage();
  const uploading = useStore(composer, (state) => state.uploading);
  const canSend = useStore(gates, ({ canSendMessages }) => canSendMessages);
  return (
    <>
      <input
        ref={inputRef}
        type="file"
        hidden
        onChange={({ target }) => {
          void composer.getState().attach([...(target.files ?? [])]);
          // Choosing the same file again is a new choice.
          target.value = "";
        }}
      />
      <button
        type="button"
        className="btn-icon"
        title="Прикрепить файл"
        aria-busy={uploading}
        disabled={uploading || !canSend}
        onClick={() => inputRef.current?.click()}
      >
        <Paperclip aria-hidden size={20} strokeWidth={1.75} />
      </button>
    </>
  );
}
