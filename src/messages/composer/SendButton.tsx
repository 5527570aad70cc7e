/*
 * Sends what the composer holds when pressed.
 */
import { SendHorizontal } from "lucide-react";
import { useStore } from "zustand";
import { useChat } from "../chatContext";

export function SendButton() {
  const { kind, composer } = useChat();
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  // Spaces alone don't count as text, but a pending file is enough without any. The selector gives
  // a boolean, so typing renders the button again only when that answer flips.
  const isEmpty = useStore(
    composer,
    (state) => !state.text.trim() && state.pendingFiles.length === 0,
  );
  return (
    <button
      type="button"
      className="composer-send"
      title="Отправить"
      disabled={!canWrite || isEmpty}
      onClick={() => composer.getState().send()}
    >
      <SendHorizontal aria-hidden size={20} strokeWidth={1.75} />
    </button>
  );
}
