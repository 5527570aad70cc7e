import { useStore } from "zustand";
import type { Message } from "../../core/records";
import { useGuildPage } from "../page/guildPageContext";
import { renderMessageContentCached } from "../text/renderedTexts";

/** The text of a message, with the guild's people and roles in it. */
export function ChannelText({ message }: { message: Message }) {
  const { maps } = useGuildPage();
  const mentions = useStore(maps);
  return renderMessageContentCached(message.id, message.content, mentions);
}
