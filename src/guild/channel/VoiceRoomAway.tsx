import { useStore } from "zustand";
import { useCallUi } from "../../voice/CallUiProvider";
import { isInCall } from "../../voice/callUiStore";
import { useGuildPage } from "../page/guildPageContext";
import { openChannelOf } from "../page/guildState";

/** A voice channel whose room is not there: a call has taken its place, or the user talks elsewhere. */
export function VoiceRoomAway() {
  const { guild, selectChannel } = useGuildPage();
  const channel = useStore(guild, openChannelOf);
  const endsCall = useCallUi(isInCall);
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
