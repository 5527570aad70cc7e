/*
 * Draws a message's content through the guild's mention tables. The page's maps supply the tables,
 * draw turns text into nodes with the cached renderer, and LongText is given draw to call.
 */
import { useCallback } from "react";
import type { Message } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { LongText } from "../../ui/text/LongText";
import { useGuildPage } from "../page/guildPageContext";
import { renderMessageContentCached } from "../text/renderedTexts";

/** The text of a message, with the guild's people and roles in it. */
export function ChannelText({ message: { id, content } }: { message: Message }) {
  const { maps } = useGuildPage();
  const mentions = useSlice(maps, ({ mentionRegex, roleById, roleByName, memberByName }) => ({
    mentionRegex,
    roleById,
    roleByName,
    memberByName,
  }));
  // Keeps one function while id and mentions stay the same; the text is an argument, so an edit
  // alone does not replace it.
  const draw = useCallback(
    (text: string) => renderMessageContentCached(id, text, mentions),
    [id, mentions],
  );
  return <LongText text={content}>{draw}</LongText>;
}
