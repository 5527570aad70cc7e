import { createContext, useContext } from "react";
import type { Chat } from "./createChat";

export const ChatContext = createContext<Chat | null>(null);

/** Views take the store they draw from and select the slice they need. */
export function useChat(): Chat {
  const chat = useContext(ChatContext);
  if (!chat) throw new Error("useChat must be used within ChatContext");
  return chat;
}
