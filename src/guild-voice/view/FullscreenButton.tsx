import { Maximize2 } from "lucide-react";
import type { ParticipantEntry } from "./participants";
import { useVoiceRoom } from "../room/voiceRoomContext";

interface Props {
  entry: ParticipantEntry;
  className?: string;
}

/** On a member's picture: shows it over the whole window. */
export function FullscreenButton({ entry, className = "" }: Props) {
  const { view } = useVoiceRoom();
  return (
    <button
      type="button"
      className={`voice-picture-button ${className}`}
      title="Открыть полноэкранно"
      aria-label="Открыть полноэкранно"
      onClick={() => view.openFullscreen(entry)}
    >
      <Maximize2 aria-hidden size={18} strokeWidth={1.75} />
    </button>
  );
}
