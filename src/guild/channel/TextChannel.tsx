import { useStore } from "zustand";
import { useGuildPage } from "../page/guildPageContext";
import { GuildComposer } from "./GuildComposer";
import { GuildComposerPicker } from "./GuildComposerPicker";
import { GuildMessageList } from "./GuildMessageList";
import { PinnedPanel } from "./PinnedPanel";

/** Pins, messages and composer of the open text channel, and the picker beside them. */
export function TextChannel() {
  const { guild } = useGuildPage();
  const isOpen = useStore(guild, ({ activeChannel }) => activeChannel !== null);
  return (
    <div className="guild-center-content with-picker-panel">
      <div className="guild-chat">
        <PinnedPanel />
        <GuildMessageList />
        {isOpen && <GuildComposer />}
      </div>
      <GuildComposerPicker />
    </div>
  );
}
