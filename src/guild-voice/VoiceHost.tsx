import { useEffect } from "react";
import { createPortal } from "react-dom";
import { useLocation } from "react-router";
import { useStore } from "zustand";
import { clientPart } from "../ui/clientPart";
import { LoadingIndicator } from "../ui/LoadingIndicator";
import { useVoice, useVoiceStore } from "../voice/VoiceProvider";

/** The room with all that it needs for sound and pictures is much larger than the frame around it. */
const voiceRoom = clientPart("voice-room", () => import("./view/VoicePanel"));

/**
 * Keeps the one voice room while the user goes from page to page. It is seen only on the page of a
 * guild, over the place of its channel; elsewhere it is merely out of sight, and heard.
 */
export function VoiceHost() {
  const isWanted = useVoice(({ voiceChannel }) => voiceChannel !== null);
  const { View: VoicePanel, failed } = useRoomPart(isWanted);
  const isFull = useVoice(({ voiceMode }) => voiceMode === "full");
  const isGuildPage = useLocation().pathname.startsWith("/guilds/");
  const host = document.getElementById("voice-panel-host");
  if (!isWanted || !host) return null;

  const classes = [
    "voice-panel-wrapper",
    isFull && isGuildPage && "is-active",
    isGuildPage && "is-guild",
  ];
  return createPortal(
    <div className={classes.filter(Boolean).join(" ")} inert={!(isFull && isGuildPage)}>
      {VoicePanel ? <VoicePanel /> : failed ? <LoadFailure /> : <OnItsWay />}
    </div>,
    host,
  );
}

/**
 * Only a press loads it. If it came by itself with the next line, perhaps hours later, the room would join at
 * once and put the user on air.
 */
function useRoomPart(isWanted: boolean) {
  const voice = useVoiceStore();
  const joinToken = useVoice((now) => now.joinToken);
  const part = useStore(voiceRoom.state);
  useEffect(() => {
    if (isWanted) void voiceRoom.load();
  }, [isWanted, joinToken]);
  // Else he would count as somebody who is on his way into the room.
  useEffect(() => voice.getState().setVoiceFailed(part.failed), [voice, part.failed]);
  return part;
}

function OnItsWay() {
  const leaveVoice = useVoice((voice) => voice.leaveVoice);
  return (
    <div className="list-state voice-panel-loading">
      <LoadingIndicator label="Ожидание подключения" />
      <button type="button" className="btn-ghost" onClick={leaveVoice}>
        Выйти
      </button>
    </div>
  );
}

function LoadFailure() {
  return (
    <div className="list-state" role="alert">
      <p>Не удалось подключиться к голосовому каналу.</p>
      <button type="button" className="btn-ghost" onClick={() => void voiceRoom.load()}>
        Подключиться
      </button>
    </div>
  );
}
