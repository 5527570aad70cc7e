/*
 * Renders one hidden audio element for each remote voice and each remote screen sound in the
 * room's state. The elements carry no volume of their own here: each is registered with the room's
 * `output` under its user and source, so one person can have both.
 */
import { useEffect, useRef } from "react";
import { useSlice } from "../../core/useSlice";
import type { AudioOutput, AudioRole } from "../session/sound/audioOutput";
import type { MemberStream } from "../session/roomState";
import type { VoiceRoom } from "../session/voiceRoom";

/** Everything that is heard of the room. */
export function MemberSounds({ room }: { room: Pick<VoiceRoom, "state" | "output"> }) {
  const voices = useSlice(room.state, ({ remoteStreams }) => remoteStreams);
  const screens = useSlice(room.state, (now) => now.remoteScreenAudioStreams);
  return (
    <div hidden>
      {voices.map((voice) => (
        <MemberSound key={voice.userId} {...voice} source="voice" output={room.output} />
      ))}
      {screens.map((screen) => (
        <MemberSound key={screen.userId} {...screen} source="screen" output={room.output} />
      ))}
    </div>
  );
}

interface Props extends MemberStream {
  source: AudioRole;
  output: AudioOutput;
}

function MemberSound({ userId, stream, source, output }: Props) {
  const element = useRef<HTMLAudioElement>(null);
  useEffect(() => {
    // The ref is filled by the time an effect runs. When the stream changes, the cleanup first
    // withdraws the old registration under the same user and source, then the new stream is
    // registered.
    output.registerAudioElement(userId, element.current, stream, source);
    return () => output.registerAudioElement(userId, null, undefined, source);
  }, [output, userId, stream, source]);
  // oxlint-disable-next-line jsx-a11y/media-has-caption -- people talking to each other have no subtitles
  return <audio ref={element} autoPlay playsInline />;
}
