import { MonitorUp } from "lucide-react";
import type { MouseEvent } from "react";
import { useSlice } from "../../core/useSlice";
import { Avatar } from "../../ui/Avatar";
import type { RoomStore } from "../session/roomState";
import { participantStatus } from "./participantEntry";
import type { ParticipantEntry } from "./participantEntry";
import { StatusMarks } from "./StatusMarks";
import "./callStage.css";

interface Props {
  person: ParticipantEntry;
  /** Of the talk that he is in. */
  state: RoomStore;
  /** His is the large picture. */
  isActive: boolean;
  /** Only who shows a picture can be chosen. */
  onSelect: () => void;
  onContextMenu: (event: MouseEvent) => void;
}

/** Somebody beside a large picture. */
export function ParticipantChip({ person, state, isActive, onSelect, onContextMenu }: Props) {
  const { id, name, initials, avatarUrl, hasVideo, isScreenStream, isRinging } = person;
  const isSpeaking = useSlice(state, ({ speakingIds }) => speakingIds.has(id));
  const { isMuted, isDeafened } = useSlice(state, (now) => participantStatus(person, now));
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
