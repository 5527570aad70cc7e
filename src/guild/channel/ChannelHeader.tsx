/*
 * Draws the heading over the open channel. The title comes from the guild store's open channel
 * through channelTitle, but an open post replaces it with the word for comments. The typing line
 * is added for text channels on wide layouts only.
 */
import { useStore } from "zustand";
import type { Channel } from "../../core/records";
import { PHONE_LAYOUT, useMediaQuery } from "../../ui/useMediaQuery";
import { useGuildPage } from "../page/guildPageContext";
import { openChannelOf } from "../page/guildState";
import { useOpenPost } from "../posts/useOpenPost";
import { TypingLine } from "./TypingLine";
import "./ChannelHeader.css";

export function ChannelHeader() {
  const { guild } = useGuildPage();
  const channel = useStore(guild, openChannelOf);
  const openPost = useOpenPost();
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  return (
    <header className="channel-header">
      <h1 className="truncate">{openPost ? "Комментарии" : channelTitle(channel)}</h1>
      {channel?.type === "text" && !isPhone && <TypingLine />}
    </header>
  );
}

/**
 * Falls back to "канал" for an empty name as well as for no channel, so null gives "#канал"
 * through the default case.
 */
function channelTitle(channel: Channel | null): string {
  const name = channel?.name || "канал";
  switch (channel?.type) {
    case "voice":
      return `Голосовой канал: ${name}`;
    case "post":
      return `Обсуждения: ${name}`;
    default:
      return `#${name}`;
  }
}
