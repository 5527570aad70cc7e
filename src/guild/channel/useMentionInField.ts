import { useStore } from "zustand";
import { useChat } from "../../messages/chatContext";
import { useGuildPage } from "../page/guildPageContext";

/** Mentions somebody in the message that is being written; null where none can be. */
export function useMentionInField(): ((username: string) => void) | null {
  const { kind, feed, composer } = useChat();
  const { sheets } = useGuildPage();
  const isOpen = useStore(feed, ({ placeId }) => placeId !== null);
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  if (!isOpen || !canWrite) return null;
  return (username) => {
    const { text, addToText } = composer.getState();
    addToText(`${/\S$/.test(text) ? " " : ""}@${username} `);
    // On a phone the field waits behind it.
    sheets.getState().close();
  };
}
