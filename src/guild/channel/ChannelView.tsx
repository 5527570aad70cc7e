import { useStore } from "zustand";
import { ChatView } from "../../messages/ChatView";
import { useGuildPage } from "../page/guildPageContext";
import { PostsView } from "../posts/PostsView";
import { ChannelField } from "./ChannelField";
import { ChannelHeader } from "./ChannelHeader";
import { VoiceRoomAway } from "./VoiceRoomAway";

/** The open channel. A voice room shows itself over this place. */
export function ChannelView() {
  const { guild } = useGuildPage();
  const type = useStore(guild, ({ activeChannel }) => activeChannel?.type ?? "text");
  return (
    <section className="panel guild-center">
      <ChannelHeader />
      {type === "voice" && <VoiceRoomAway />}
      {type === "post" && <PostsView />}
      {type === "text" && <ChatView field={<ChannelField />} />}
    </section>
  );
}
