/*
 * Turns what is known of one member into a row of small icons. The room's state supplies
 * microphone, sound and camera, the voice store tells whether the user silenced him locally, and
 * the entry itself says whether it is a screen.
 */
import { Mic, MicOff, MonitorUp, Video, VolumeX } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { useVoice } from "../../voice/VoiceProvider";
import { useRoomState } from "../room/voiceRoomContext";
import { participantStatus } from "../../voice/stage/participantEntry";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";

/** How a member takes part. Of who has left nothing is known. */
export function MemberBadges({ entry }: { entry: ParticipantEntry }) {
  const marks = useRoomState((room) => participantStatus(entry, room));
  const told = useRoomState(({ voiceStates }) => voiceStates.get(entry.id));
  // The user's own camera is read from the room's state; for others the record from the service
  // counts, and is undefined when there is none.
  const isCameraOn = useRoomState(({ cameraOn }) => (entry.isLocal ? cameraOn : told?.video));
  const isUnwanted = useVoice(({ userMutes }) => userMutes[entry.id] === true);
  // Stands after all hooks, since React needs the same hooks in the same order at each render.
  if (!entry.isLocal && !told) return null;
  return (
    <span className="voice-badges">
      {marks.isMuted ? (
        <Badge title="Микрофон выключен" Icon={MicOff} />
      ) : (
        <Badge title="Микрофон включен" Icon={Mic} isQuiet />
      )}
      {isUnwanted && !entry.isLocal && <Badge title="Заглушен локально" Icon={VolumeX} />}
      {marks.isDeafened && <Badge title="Звук отключен" Icon={VolumeX} />}
      {entry.isScreenStream && <Badge title="Демонстрация экрана" Icon={MonitorUp} />}
      {isCameraOn && !entry.isScreenStream && <Badge title="Камера включена" Icon={Video} />}
    </span>
  );
}

interface BadgeProps {
  title: string;
  Icon: LucideIcon;
  /** All is as it should be. */
  isQuiet?: boolean;
}

/**
 * The icon is hidden from screen readers, which get the title as text instead.
 */
function Badge({ title, Icon, isQuiet }: BadgeProps) {
  return (
    <span className={`voice-badge ${isQuiet ? "is-quiet" : ""}`} title={title}>
      <Icon aria-hidden size={14} strokeWidth={2} />
      <span className="sr-only">{title}</span>
    </span>
  );
}
