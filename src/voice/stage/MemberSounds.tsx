import { useEffect, useRef } from "react";
import type { Id } from "../../core/records";
import type { AudioRole } from "../session/audioOutput";
import { useRoomState, useVoiceRoom } from "../../guild-voice/room/voiceRoomContext";

/** Everything that is heard of the room. */
export function MemberSounds() {
  const voices = useRoomState(({ remoteStreams }) => remoteStreams);
  const screens = useRoomState(({ remoteScreenAudioStreams }) => remoteScreenAudioStreams);
  return (
    <div hidden>
      {voices.map((voice) => (
        <MemberSound key={voice.userId} {...voice} source="voice" />
      ))}
      {screens.map((screen) => (
        <MemberSound key={screen.userId} {...screen} source="screen" />
      ))}
    </div>
  );
}

interface Props {
  userId: Id;
  stream: MediaStream;
  source: AudioRole;
}

function MemberSound({ userId, stream, source }: Props) {
  const { output } = useVoiceRoom().room;
  const element = useRef<HTMLAudioElement>(null);
  useEffect(() => {
    output.registerAudioElement(userId, element.current, stream, source);
    return () => output.registerAudioElement(userId, null, undefined, source);
  }, [output, userId, stream, source]);
  // oxlint-disable-next-line jsx-a11y/media-has-caption -- people talking to each other have no subtitles
  return <audio ref={element} autoPlay playsInline />;
}
