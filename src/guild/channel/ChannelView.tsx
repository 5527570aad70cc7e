import { useStore } from "zustand";
import { ChatView } from "../../messages/ChatView";
import { MessageField } from "../../messages/composer/MessageField";
import { useCallUi } from "../../voice/CallUiProvider";
import { isInDmCall } from "../../voice/callUiStore";
import { MentionMenu } from "../mentions/MentionMenu";
import { useMentionMenu } from "../mentions/useMentionMenu";
import { useGuildPage } from "../page/guildPageContext";
import { openChannelOf } from "../page/guildState";
import { PostsView } from "../posts/PostsView";
import { ChannelHeader } from "./ChannelHeader";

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

/** The composer's text, in which people and roles can be mentioned. */
function ChannelField() {
  const menu = useMentionMenu();
  return (
    <MessageField menu={menu}>
      <MentionMenu {...menu} />
    </MessageField>
  );
}

/** A voice channel whose room is not there: a call has taken its place, or the user talks elsewhere. */
function VoiceRoomAway() {
  const { guild, selectChannel } = useGuildPage();
  const channel = useStore(guild, openChannelOf);
  const endsCall = useCallUi(isInDmCall);
  return (
    channel && (
      <div className="guild-center-voice list-state">
        <p>
          Вы не подключены к этому каналу.
          {endsCall && " Подключение завершит текущий звонок."}
        </p>
        <button type="button" className="btn btn-small" onClick={() => selectChannel(channel)}>
          Подключиться
        </button>
      </div>
    )
  );
}
