/*
 * Shows the channel's name, and beside it the button that opens the invitations while the room is
 * connected.
 */
import { UserPlus } from "lucide-react";
import { useVoice } from "../../voice/VoiceProvider";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

export function RoomHeader() {
  const { invites } = useVoiceRoom();
  // Without a channel this is undefined; the heading then uses a general word, as it does for an
  // empty name.
  const name = useVoice(({ voiceChannel }) => voiceChannel?.name);
  const connected = useRoomState((room) => room.connected);
  return (
    <header className="voice-panel-header">
      <h1 className="truncate">Голосовой канал: {name || "канал"}</h1>
      {connected && (
        <button type="button" className="btn-ghost btn-small" onClick={invites.open}>
          <UserPlus aria-hidden size={18} strokeWidth={1.75} />
          <span>Добавить участника</span>
        </button>
      )}
    </header>
  );
}
