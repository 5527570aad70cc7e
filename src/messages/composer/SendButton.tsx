import { SendHorizontal } from "lucide-react";
import { useStore } from "zustand";
import { useGuildPage } from "../../guild/page/guildPageContext";

export function SendButton() {
  const { composer, gates } = useGuildPage();
  const canSend = useStore(gates, ({ canSendMessages }) => canSendMessages);
  const isEmpty = useStore(composer, (state) => !state.text.trim() && !state.pendingAttachment);
  const isWaiting = useStore(composer, ({ waitingToSend }) => waitingToSend);
  return (
    <button
      type="button"
      className="composer-send"
      title="Отправить"
      aria-busy={isWaiting}
      disabled={!canSend || isEmpty}
      onClick={() => composer.getState().send()}
    >
      <SendHorizontal aria-hidden size={20} strokeWidth={1.75} />
    </button>
  );
}
