/*
 * Draws the small icons for a muted microphone and for muted sound, or nothing at all if neither
 * applies. The compact form changes the titles and the icon size.
 */
import { MicOff, VolumeX } from "lucide-react";
import "./callStage.css";

interface Props {
  isMuted: boolean;
  /** He hears nothing. */
  isDeafened: boolean;
  /** On the edge of a small face. */
  isCompact?: boolean;
}

/** Who can't be heard, or hears nothing himself. */
export function StatusMarks({ isMuted, isDeafened, isCompact = false }: Props) {
  if (!isMuted && !isDeafened) return null;
  // A mark that doesn't apply stays in the list as `false` and is skipped below. Titles double as
  // keys, so the two must differ.
  const marks = [
    isMuted && { title: isCompact ? "Microphone muted" : "Микрофон выключен", Icon: MicOff },
    isDeafened && { title: isCompact ? "Audio muted" : "Звук отключен", Icon: VolumeX },
  ];
  return (
    <span className={`dm-call-inline-status-indicators ${isCompact ? "is-compact" : ""}`}>
      {marks.map(
        (mark) =>
          mark && (
            <span key={mark.title} className="dm-call-inline-status-indicator" title={mark.title}>
              <mark.Icon aria-hidden size={isCompact ? 12 : 16} strokeWidth={2} />
            </span>
          ),
      )}
    </span>
  );
}
