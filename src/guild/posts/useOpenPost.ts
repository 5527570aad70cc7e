import { useStore } from "zustand";
import type { GuildMessage } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { useGuildPage } from "../page/guildPageContext";

/** The post whose comments show, as it is now; null once it was deleted. */
export function useOpenPost(): GuildMessage | null {
  const { comments } = useGuildPage();
  const { feed } = useChat();
  const postId = useStore(comments, (state) => state.postId);
  const post = useStore(feed, ({ messages }) =>
    postId === null ? undefined : messages.find(({ id }) => id === postId),
  );
  return (post as GuildMessage | undefined) ?? null;
}
