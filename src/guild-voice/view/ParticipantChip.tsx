/*
 * Draws one member as a small button: a click hands his entry to onSelect, and a right click opens
 * his menu through the room's view. What he shows comes with the entry, while speaking and the
 * mute marks are read from the room's state, so these can change without a new entry.
 */
import { MicOff, MonitorUp, VolumeX } from "lucide-react";
import { memo } from "react";
import { Avatar } from "../../ui/Avatar";
import { statusMarksOf } from "./participants";
import type { ParticipantEntry } from "./participants";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import "../../voice/stage/callStage.css";

interface Props {
  entry: ParticipantEntry;
  /** His is the large picture. */
  isActive: boolean;
  /** Only who shows a picture can be chosen. */
  onSelect: (entry: ParticipantEntry) => void;
}

/** A member beside a large picture. */
export const ParticipantChip = memo(function ParticipantChip({ entry, isActive, onSelect }: Props) {
  const { name, initials, avatarUrl, hasVideo, isScreenStream } = entry;
  const { view } = useVoiceRoom();
  const isSpeaking = useRoomState(({ speakingIds }) => speakingIds.has(entry.id));
  const { isMuted, isDeafened } = useRoomState((room) => statusMarksOf(entry, room));
  // Conditions that fail leave false in the list, which is filtered out before joining. A shared
  // screen gets the active look even when it isn't the chosen picture.
  const marks = [
    "dm-call-inline-mini-participant",
    !hasVideo && "is-passive",
    isSpeaking && "is-speaking",
    (isActive || isScreenStream) && "is-active-screen",
  ];
  // Without a picture the button is only aria-disabled, and onClick checks hasVideo itself. A real
  // disabled attribute would also take it out of the keyboard's reach. The "|| undefined" leaves
  // an attribute out, where React would write false as the text "false".
  return (
    <button
      type="button"
      className={marks.filter(Boolean).join(" ")}
      title={name}
      aria-label={name}
      aria-current={isActive || undefined}
      aria-disabled={!hasVideo || undefined}
      onClick={() => hasVideo && onSelect(entry)}
      onContextMenu={(event) =>
        view.openUserMenu(event, entry, isScreenStream ? "screen" : "voice")
      }
    >
      <Avatar image={avatarUrl} name={initials} />
      {(isMuted || isDeafened) && (
        <span className="dm-call-inline-status-indicators is-compact">
          {isMuted && (
            <span className="dm-call-inline-status-indicator" title="Microphone muted">
              <MicOff aria-hidden size={12} strokeWidth={2} />
            </span>
          )}
          {isDeafened && (
            <span className="dm-call-inline-status-indicator" title="Audio muted">
              <VolumeX aria-hidden size={12} strokeWidth={2} />
            </span>
          )}
        </span>
      )}
      {isScreenStream && (
        <span className="dm-call-inline-mini-screen-icon">
          <MonitorUp aria-hidden size={12} strokeWidth={2} />
        </span>
      )}
    </button>
  );
});
