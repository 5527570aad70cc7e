/*
 * Chooses between the stage, an empty message and the grid, from the members and the stage id that
 * the room's view holds.
 */
import type { CSSProperties } from "react";
import { ParticipantTile } from "./ParticipantTile";
import { RoomStage } from "./RoomStage";
import { useRoomView } from "../room/voiceRoomContext";

/** One large camera picture with everybody under it, or a tile for each. */
export function RoomParticipants() {
  const participants = useRoomView((view) => view.participants);
  const stageUserId = useRoomView((view) => view.selectedStageUserId);
  const onStage = participants.find(({ id }) => id === stageUserId);
  // An id that matches nobody, or a member without a stream, falls through to the grid. The check
  // also gives RoomStage a stream that can't be null.
  if (onStage?.stream) {
    return <RoomStage entry={onStage} stream={onStage.stream} participants={participants} />;
  }
  if (participants.length === 0) {
    return <p className="voice-empty muted">Нет подключенных участников в голосовом канале...</p>;
  }
  return (
    <ul className="voice-grid" style={{ "--count": participants.length } as CSSProperties}>
      {participants.map((entry) => (
        <ParticipantTile key={entry.id} entry={entry} />
      ))}
    </ul>
  );
}
