import { MonitorUp } from "lucide-react";
import type { MouseEvent } from "react";
import { Avatar } from "../../ui/Avatar";
import { StatusMarks } from "./StatusMarks";
import "./callStage.css";

interface Props {
  person: {
    readonly name: string;
    /** Stand in for a missing image. */
    readonly initials: string;
    readonly avatarUrl: string;
    /** Only who shows a picture can be chosen. */
    readonly hasVideo: boolean;
    readonly isScreenStream: boolean;
    /** He is being called. */
    readonly isRinging: boolean;
  };
  /** His is the large picture. */
  isActive: boolean;
  isSpeaking: boolean;
  isMuted: boolean;
  /** He hears nothing. */
  isDeafened: boolean;
  onSelect: () => void;
  onContextMenu: (event: MouseEvent) => void;
}

/** Somebody beside a large picture. */
export function ParticipantChip({
  person: { name, initials, avatarUrl, hasVideo, isScreenStream, isRinging },
  isActive,
  isSpeaking,
  isMuted,
  isDeafened,
  onSelect,
  onContextMenu,
}: Props) {
  const marks = [
    "dm-call-inline-mini-participant",
    !hasVideo && "is-passive",
    isSpeaking && "is-speaking",
    isRinging && "is-ringing",
    (isActive || isScreenStream) && "is-active-screen",
  ];
  // The name of a button takes the place of all that is in it.
  const spoken = [name, isMuted && "микрофон выключен", isDeafened && "звук отключен"];
  return (
    <button
      type="button"
      className={marks.filter(Boolean).join(" ")}
      title={name}
      aria-label={spoken.filter(Boolean).join(", ")}
      aria-current={isActive || undefined}
      aria-disabled={!hasVideo || undefined}
      onClick={() => hasVideo && onSelect()}
      onContextMenu={onContextMenu}
    >
      <Avatar image={avatarUrl} name={initials} />
      <StatusMarks isMuted={isMuted} isDeafened={isDeafened} isCompact />
      {isScreenStream && (
        <span className="dm-call-inline-mini-screen-icon">
          <MonitorUp aria-hidden size={12} strokeWidth={2} />
        </span>
      )}
    </button>
  );
}
