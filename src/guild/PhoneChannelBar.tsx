/*
 * Draws the phone's bar with the guild's and the open channel's names between two buttons, each of
 * which opens a sheet with a sidebar. The sheets store holds a single current name, so the
 * channels and the people are never open together. Leaving the phone layout unmounts the bar,
 * which closes the sheet.
 */
import { useEffect } from "react";
import { Menu, Users } from "lucide-react";
import { useStore } from "zustand";
import type { Channel } from "../core/records";
import { MobileSheet } from "../ui/MobileSheet";
import { TypingLine } from "./channel/TypingLine";
import { MemberSidebar } from "./members/MemberSidebar";
import { useGuildPage } from "./page/guildPageContext";
import { openChannelOf } from "./page/guildState";
import { RefusalLine } from "./page/RefusalLine";
import { ChannelSidebar } from "./tree/ChannelSidebar";

/** On a phone: where one is, and the way to the channels and the people, who wait in sheets. */
export function PhoneChannelBar() {
  const { guild, sheets } = useGuildPage();
  const name = useStore(guild, (state) => state.guild?.name);
  const memberCount = useStore(guild, ({ members }) => members.length);
  // May be null when no channel is open; channelLabel has a text for that too.
  const channel = useStore(guild, openChannelOf);
  const { current, open, close } = useStore(sheets);
  // In a wider window both stand beside the chat.
  useEffect(() => close, [close]);
  // keepMounted leaves both sidebars in place behind closed sheets, so they keep their state
  // between openings. The member list is therefore told by isShown whether it can be seen. A count
  // of 0 is left out of its title, while 12 gives "Участники · 12".
  return (
    <div className="phone-channel-bar">
      <button type="button" className="btn-ghost btn-small" onClick={() => open("channels")}>
        <Menu aria-hidden size={18} strokeWidth={1.75} />
        Каналы
      </button>
      <div className="phone-channel-place">
        <TypingLine />
        <span className="caption truncate">{name || "Сервер"}</span>
        <b className="truncate">{channelLabel(channel)}</b>
      </div>
      <button type="button" className="btn-ghost btn-small" onClick={() => open("members")}>
        <Users aria-hidden size={18} strokeWidth={1.75} />
        Люди
      </button>
      <MobileSheet
        open={current === "channels"}
        onClose={close}
        title={name || "Каналы"}
        keepMounted
      >
        {/* Over the page, where the line would not be seen. */}
        <RefusalLine />
        <ChannelSidebar />
      </MobileSheet>
      <MobileSheet
        open={current === "members"}
        onClose={close}
        side="right"
        title={memberCount > 0 ? `Участники · ${memberCount}` : "Участники"}
        keepMounted
      >
        <MemberSidebar isShown={current === "members"} />
      </MobileSheet>
    </div>
  );
}

/**
 * An empty name falls back like a missing one, because || is used. A voice channel without a name
 * gives "Голосовой канал"; no channel at all reaches the default and gives "#канал", and one named
 * "chat" that is neither voice nor post gives "#chat".
 */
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
