import { useStore } from "zustand";
import { useGuildPage } from "../page/guildPageContext";
import { ChannelHeader } from "./ChannelHeader";
import { TextChannel } from "./TextChannel";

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
