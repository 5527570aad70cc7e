/*
 * Draws an icon button that passes its entry to the room view's openFullscreen and keeps no state
 * of its own; outside the voice room's context useVoiceRoom throws.
 */
import { Maximize2 } from "lucide-react";
import { IconButton } from "../../ui/IconButton";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { useVoiceRoom } from "../room/voiceRoomContext";

interface Props {
  entry: ParticipantEntry;
  className?: string;
}

/** On a member's picture: shows it over the whole window. */
export function FullscreenButton({ entry, className = "" }: Props) {
  const { view } = useVoiceRoom();
  return (
    <IconButton
      className={`picture-button voice-picture-button ${className}`}
      label="Открыть полноэкранно"
      icon={Maximize2}
      onClick={() => view.openFullscreen(entry)}
    />
  );
}
