import { useStore } from "zustand";
import type { Channel } from "../../core/records";
import { useGuildPage } from "../page/guildPageContext";
import { openChannelOf } from "../page/guildState";
import { TypingLine } from "./TypingLine";
import "./ChannelHeader.css";

export function ChannelHeader() {
  const { guild } = useGuildPage();
  const channel = useStore(guild, openChannelOf);
  return (
    <header className="channel-header">
      <h1 className="truncate">{channelTitle(channel)}</h1>
      {channel?.type === "text" && <TypingLine />}
    </header>
  );
}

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
