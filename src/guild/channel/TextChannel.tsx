/*
 * Lays out a text channel and links its pins to its message list. Opening a pin passes the message
 * id through a shared ref to the list, which scrolls to it. The composer appears only while a
 * channel is open.
 */
import { useRef } from "react";
import { useStore } from "zustand";
import { GuildComposer } from "../composer/GuildComposer";
import { GuildComposerPicker } from "../composer/GuildComposerPicker";
import type { ListActions } from "../messages/VirtualizedMessageList";
import { useGuildPage } from "../page/guildPageContext";
import { GuildMessageList } from "./GuildMessageList";
import { PinnedPanel } from "./PinnedPanel";

/** Pins, messages and composer of the open text channel, and the picker beside them. */
export function TextChannel() {
  const { guild } = useGuildPage();
  // Starts as null and is handed to GuildMessageList as actionsRef; until it is filled, opening a
  // pin does nothing.
  const list = useRef<ListActions>(null);
  const isOpen = useStore(guild, ({ activeChannel }) => activeChannel !== null);
  return (
    <div className="guild-center-content with-picker-panel">
      <div className="guild-chat">
        <PinnedPanel onOpen={(messageId) => list.current?.scrollToItem(messageId)} />
        <GuildMessageList actionsRef={list} />
        {isOpen && <GuildComposer />}
      </div>
      <GuildComposerPicker />
    </div>
  );
}
