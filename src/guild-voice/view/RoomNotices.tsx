/*
 * Stacks the messages of the room's state above the members, with a button wherever the user can
 * do something about them. Each notice has its own condition, so several can stand at once.
 * JoinButton serves both a failed start and a room that was left, and looks after the keyboard's
 * focus as it comes and goes.
 */
import type { ReactNode } from "react";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useVoice } from "../../voice/VoiceProvider";
import { messageOf } from "../room/guildRoomState";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

/** What the user has to know before he wonders, the most urgent first. */
export function RoomNotices() {
  const { room } = useVoiceRoom();
  const message = useRoomState(messageOf);
  const isTrouble = useRoomState(({ errors }) => errors.length > 0);
  const audioUnlockNeeded = useRoomState((state) => state.audioUnlockNeeded);
  const serverDeafened = useRoomState((state) => state.serverDeafened);
  const hasFailed = useRoomState((state) => state.failed);
  const voiceLeft = useVoice((voice) => voice.voiceLeft);
  // The live region stays mounted while it is empty, since screen readers announce changes inside
  // a region they already know.
  return (
    <div className="voice-notices" aria-live="polite">
      {message && (
        <p className={isTrouble ? "voice-notice error-text" : "voice-notice"}>{message}</p>
      )}
      {hasFailed && <JoinButton />}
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
          <JoinButton />
        </Notice>
      )}
    </div>
  );
}

/**
 * The ref is a function outside the component, so it stays the same between renders. An inline one
 * would run again on each render and could pull the focus back.
 */
function JoinButton() {
  const { room } = useVoiceRoom();
  return (
    <button
      ref={standUnderKeyboard}
      type="button"
      className="btn btn-small"
      onClick={() => void room.startVoice({ chosenByUser: true })}
    >
      Подключиться
    </button>
  );
}

/** Whoever has just left by the keyboard finds the way back under it, and his place when he takes it. */
function standUnderKeyboard(button: HTMLButtonElement): () => void {
  // The focus moves only if it is already in the panel, so somebody typing elsewhere on the page
  // keeps his place.
  if (document.activeElement?.closest(".voice-panel")) button.focus({ preventScroll: true });
  // React runs the returned function when the button goes away.
  return leaveFocusAround(button);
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
