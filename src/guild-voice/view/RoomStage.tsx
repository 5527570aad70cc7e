/*
 * Lays out one member's camera in large, with a strip of all participants below it. A chip's
 * choice goes to the view's selectStage; the component keeps no selection itself and marks the
 * chip whose id equals that of the entry it was given.
 */
import { resolveStageLayoutMode } from "../../voice/stage/stageLayoutMode";
import { FullscreenButton } from "./FullscreenButton";
import { MemberChip } from "./MemberChip";
import { pictureClass } from "../../voice/stage/pictureClass";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { wheelSideways } from "../../ui/wheelSideways";
import { useVoiceRoom } from "../room/voiceRoomContext";
import "./RoomStage.css";

interface Props {
  entry: ParticipantEntry;
  stream: MediaStream;
  participants: readonly ParticipantEntry[];
}

/**
 * Resolved once, when the module loads, and shared by every stage drawn afterwards.
 */
const { className: mode } = resolveStageLayoutMode();

/** One camera in large, and everybody in a row under it. */
export function RoomStage({ entry, stream, participants }: Props) {
  const { view } = useVoiceRoom();
  // The large picture opens the menu in the "voice" role, since it is a camera. selectStage is
  // handed over bare, so it has to work without its object as "this".
  return (
    <div className={`vl-stage-layout-server ${mode}`}>
      <div
        className="vl-stage-layout-main"
        onContextMenu={(event) => view.openUserMenu(event, entry, "voice")}
      >
        <StreamVideo
          stream={stream}
          className={`vl-stage-layout-main-video ${pictureClass(entry)}`}
        />
        <span className="vl-stage-layout-chip">
          <span className="vl-stage-layout-chip-name truncate">{entry.name}</span>
        </span>
        <span className="vl-stage-layout-chip-tag">Камера</span>
        <FullscreenButton entry={entry} className="vl-stage-layout-expand" />
      </div>
      <div ref={wheelSideways} className="dm-call-inline-mini-participants">
        {participants.map((one) => (
          <MemberChip
            key={one.id}
            entry={one}
            isActive={one.id === entry.id}
            onSelect={view.selectStage}
          />
        ))}
      </div>
    </div>
  );
}
