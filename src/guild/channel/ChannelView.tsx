import { useRef } from "react";
import { useStore } from "zustand";
import { Composer } from "../../messages/composer/Composer";
import { ComposerPicker } from "../../messages/composer/ComposerPicker";
import type { ListActions } from "../../ui/list/VirtualizedMessageList";
import { useGuildPage } from "../page/guildPageContext";
import { ChannelField } from "./ChannelField";
import { ChannelHeader } from "./ChannelHeader";
import { MessageList } from "../../messages/rows/MessageList";
import { PinnedPanel } from "../../messages/rows/PinnedPanel";

/** The open channel. A voice room shows itself over this place. */
export function ChannelView() {
  const { guild } = useGuildPage();
  const type = useStore(guild, ({ activeChannel }) => activeChannel?.type ?? "text");
  return (
    <section className="panel guild-center">
      <ChannelHeader />
      {type === "voice" && <div className="guild-center-voice muted" />}
      {type === "text" && <TextChannel />}
    </section>
  );
}

/** Pins, messages and composer of the open text channel, and the picker beside them. */
function TextChannel() {
  const { guild } = useGuildPage();
  const list = useRef<ListActions>(null);
  const isOpen = useStore(guild, ({ activeChannel }) => activeChannel !== null);
  return (
    <div className="guild-center-content with-picker-panel">
      <div className="guild-chat">
        <PinnedPanel onOpen={(messageId) => list.current?.scrollToItem(messageId)} />
        <MessageList actionsRef={list} />
        {isOpen && <Composer field={<ChannelField />} />}
      </div>
      <ComposerPicker />
    </div>
  );
}
