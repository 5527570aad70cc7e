import type { ReactNode } from "react";
import { useVoice } from "../../voice/VoiceProvider";
import { messageOf } from "../room/guildRoomState";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

/** What the user has to know before he wonders, the most urgent first. */
export function RoomNotices() {
  const { room } = useVoiceRoom();
  const message = useRoomState(messageOf);
  const audioUnlockNeeded = useRoomState((state) => state.audioUnlockNeeded);
  const serverDeafened = useRoomState((state) => state.serverDeafened);
  const voiceLeft = useVoice((voice) => voice.voiceLeft);
  return (
    <div className="voice-notices" aria-live="polite">
      {message && <p className="voice-notice error-text">{message}</p>}
      {audioUnlockNeeded && (
        <Notice
          title="Звук заблокирован"
          text="Браузер заблокировал воспроизведение. Нажмите, чтобы включить звук."
        >
          <button
            type="button"
            className="btn btn-small"
            onClick={() => void room.output.unlockAudio()}
          >
            Включить звук
          </button>
        </Notice>
      )}
      {serverDeafened && (
        <Notice title="Звук отключен" text="Сервер отключил звук для вас. Вы не слышите канал." />
      )}
      {voiceLeft && (
        <Notice title="Вы вышли из канала" text="Можно подключиться снова в любой момент.">
          <button
            type="button"
            className="btn btn-small"
            onClick={() => void room.startVoice({ chosenByUser: true })}
          >
            Подключиться
          </button>
        </Notice>
      )}
    </div>
  );
}

interface NoticeProps {
  title: string;
  text: string;
  children?: ReactNode;
}

function Notice({ title, text, children }: NoticeProps) {
  return (
    <div className="voice-notice">
      <div className="row-text">
        <b>{title}</b>
        <span className="caption">{text}</span>
      </div>
      {children}
    </div>
  );
}
