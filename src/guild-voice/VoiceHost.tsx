import { createPortal } from "react-dom";
import { useLocation } from "react-router";
import { clientPart, useClientPart } from "../ui/clientPart";
import { useVoice } from "../voice/VoiceProvider";

/** The room with all that it needs for sound and pictures is much larger than the frame around it. */
const voiceRoom = clientPart("voice-room", () => import("./view/VoicePanel"));

/**
 * Keeps the one voice room while the user goes from page to page. It is seen only on the page of a
 * guild, over the place of its channel; elsewhere it is merely out of sight, and heard.
 */
export function VoiceHost() {
  const isWanted = useVoice(({ voiceChannel }) => voiceChannel !== null);
  const isFull = useVoice(({ voiceMode }) => voiceMode === "full");
  const isGuildPage = useLocation().pathname.startsWith("/guilds/");
  const { View: VoicePanel, failed } = useClientPart(voiceRoom, isWanted);
  const host = document.getElementById("voice-panel-host");
  if (!isWanted || !host || !(VoicePanel || failed)) return null;

  const classes = [
    "voice-panel-wrapper",
    isFull && isGuildPage && "is-active",
    isGuildPage && "is-guild",
  ];
  return createPortal(
    <div className={classes.filter(Boolean).join(" ")} inert={!(isFull && isGuildPage)}>
      {VoicePanel ? <VoicePanel /> : <LoadFailure />}
    </div>,
    host,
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
