import type { ReactNode } from "react";
import { useStore } from "zustand";
import { useChat } from "./chatContext";
import { Composer } from "./composer/Composer";
import { ComposerPicker } from "./composer/ComposerPicker";
import { MessageList } from "./rows/MessageList";
import { PinnedPanel } from "./rows/PinnedPanel";
import "./ChatView.css";

interface Props {
  /** The composer's, in place of the plain one. */
  field?: ReactNode;
}

/** Pins, messages and composer of the open place, and the picker beside them. */
export function ChatView({ field }: Props) {
  const { feed } = useChat();
  const isOpen = useStore(feed, ({ placeId }) => placeId !== null);
  const { showMessage } = feed.getState();
  return (
    <div className="chat-view with-picker-panel">
      <div className="chat-column">
        <PinnedPanel onOpen={showMessage} />
        <MessageList />
        {isOpen && <Composer field={field} onShow={showMessage} />}
      </div>
      <ComposerPicker />
    </div>
  );
}
