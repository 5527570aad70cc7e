import { useEffect } from "react";
import { Menu } from "lucide-react";
import { useStore } from "zustand";
import type { Channel } from "../core/records";
import { MobileSheet } from "../ui/MobileSheet";
import { TypingLine } from "./channel/TypingLine";
import { useGuildPage } from "./page/guildPageContext";
import { openChannelOf } from "./page/guildState";
import { ChannelSidebar } from "./tree/ChannelSidebar";

/** On a phone: where one is, and the way to the channels, which wait in a sheet. */
export function PhoneChannelBar() {
  const { guild, channelsSheet } = useGuildPage();
  const name = useStore(guild, (state) => state.guild?.name);
  const channel = useStore(guild, openChannelOf);
  const { isOpen, open, close } = useStore(channelsSheet);
  // In a wider window the channels stand beside the chat.
  useEffect(() => close, [close]);
  return (
    <div className="phone-channel-bar">
      <button type="button" className="btn-ghost btn-small" onClick={open}>
        <Menu aria-hidden size={18} strokeWidth={1.75} />
        Каналы
      </button>
      <div className="phone-channel-place">
        <TypingLine />
        <span className="caption truncate">{name || "Сервер"}</span>
        <b className="truncate">{channelLabel(channel)}</b>
      </div>
      <MobileSheet open={isOpen} onClose={close} title={name || "Каналы"} keepMounted>
        <ChannelSidebar />
      </MobileSheet>
    </div>
  );
}

function channelLabel(channel: Channel | null): string {
  switch (channel?.type) {
    case "voice":
      return channel.name || "Голосовой канал";
    case "post":
      return channel.name || "Обсуждения";
    default:
      return `#${channel?.name || "канал"}`;
  }
}
