import { Mic, MicOff, MonitorUp, PhoneOff, Video, VideoOff, Volume2, VolumeX } from "lucide-react";
import { useVoice } from "../../voice/VoiceProvider";
import { isInVoice } from "../../voice/voiceStore";
import { ControlButton } from "../../voice/stage/ControlButton";
import { isOutputMuted } from "../../voice/session/roomState";
import { isMicrophoneOff, waitsForKey } from "../../voice/session/ownMicrophone";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";

/** The five buttons of the room, which also stand under a picture that fills the window. */
export function RoomControls() {
  const { room, picker } = useVoiceRoom();
  const { connected, serverDeafened, cameraOn, screenOn, canSpeak, canVideo, canStream } =
    useRoomState((state) => ({
      connected: state.connected,
      serverDeafened: state.serverDeafened,
      cameraOn: state.cameraOn,
      screenOn: state.screenOn,
      canSpeak: state.voicePermissions.speak,
      canVideo: state.voicePermissions.video,
      canStream: state.voicePermissions.stream,
    }));
  // Others may hear him long before he hears them, or while his line comes back.
  const isWanted = useVoice(isInVoice);
  // Who merely waits for his push-to-talk key can mute himself, and sees whether he has.
  const isMuted = useRoomState((state) => isMicrophoneOff(state) && !waitsForKey(state));
  const hasKeyToTalk = useRoomState(({ settings, hasPttKey }) => settings.pushToTalk && hasPttKey);
  const isSilent = useRoomState(isOutputMuted);
  return (
    <div
      className="voice-controls"
      role="toolbar"
      aria-label="Управление звонком"
      data-takes-keyboard={hasKeyToTalk}
    >
      <ControlButton
        title="Выйти"
        Icon={PhoneOff}
        look="is-leave"
        isEnabled={isWanted}
        onClick={() => room.leaveChannel()}
      />
      <ControlButton
        title={isMuted ? "Включить микрофон" : "Выключить микрофон"}
        Icon={isMuted ? MicOff : Mic}
        look={isMuted ? "is-off" : ""}
        isEnabled={isWanted && canSpeak && !serverDeafened}
        onClick={room.controls.toggleMic}
      />
      <ControlButton
        title={soundTitle(serverDeafened, isSilent)}
        Icon={isSilent ? VolumeX : Volume2}
        look={isSilent ? "is-off" : ""}
        isEnabled={isWanted && !serverDeafened}
        onClick={room.output.toggleOutputMute}
      />
      <ControlButton
        title="Камера"
        Icon={cameraOn ? Video : VideoOff}
        look={cameraOn ? "is-active" : ""}
        isPressed={cameraOn}
        // A picture runs on while a lost session waits for the next one.
        isEnabled={cameraOn || (connected && canVideo)}
        onClick={room.camera.toggleCamera}
      />
      {(connected || screenOn) && (
        <ControlButton
          title="Экран"
          Icon={MonitorUp}
          look={screenOn ? "is-active" : ""}
          isPressed={screenOn}
          isEnabled={canStream}
          onClick={picker.toggleScreen}
        />
      )}
    </div>
  );
}

function soundTitle(serverDeafened: boolean, isSilent: boolean): string {
  if (serverDeafened) return "Сервер отключил звук";
  return isSilent ? "Включить звук" : "Выключить звук";
}
