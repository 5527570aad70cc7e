/*
 * Draws the toolbar of a call: microphone, sound, camera, screen, adding people and hanging up.
 * Each button takes its look from the media state and hands its press to the call's store, apart
 * from the screen, which goes through the session's picker, and adding people, which is asked for
 * through the dialogs.
 */
import {
  Mic,
  MicOff,
  MonitorUp,
  PhoneOff,
  UserPlus,
  Video,
  VideoOff,
  Volume2,
  VolumeX,
} from "lucide-react";
import { askForCallParticipants } from "../../core/dialogs/callHost";
import { isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import { canInviteGroupParticipants } from "../../core/dialogs/dialogRights";
import { useAuth } from "../../core/session/AuthProvider";
import { ControlButton } from "../../voice/stage/ControlButton";
import { useDmCall, useDmCallMedia, useDmCallSession } from "../dmCallContext";
import { isMicrophoneOff } from "../../voice/session/ownMicrophone";

/** The buttons of a call that is placed or runs. */
export function CallControls() {
  const call = useDmCall((now) => ({
    toggleAudio: now.toggleAudio,
    toggleOutputMute: now.toggleOutputMute,
    toggleVideo: now.toggleVideo,
    endCall: now.endCall,
  }));
  const isMuted = useDmCallMedia(isMicrophoneOff);
  const isSilent = useDmCallMedia(({ outputMuted }) => outputMuted);
  // The buttons go by the pictures that are shown, not by the wishes, so a camera that is still
  // starting looks off.
  const { cameraOn, screenOn, connected } = useDmCallMedia((media) => ({
    cameraOn: media.cameraOn,
    screenOn: media.screenOn,
    connected: media.connected,
  }));
  // Null while no session is open: the sound button is then disabled, and a press on the screen
  // button does nothing.
  const session = useDmCallSession();
  return (
    <div className="dm-call-inline-controls" role="toolbar" aria-label="Управление звонком">
      <ControlButton
        title="Микрофон"
        Icon={isMuted ? MicOff : Mic}
        look={isMuted ? "is-off" : ""}
        isPressed={!isMuted}
        onClick={call.toggleAudio}
      />
      <ControlButton
        title={isSilent ? "Включить звук" : "Выключить звук"}
        Icon={isSilent ? VolumeX : Volume2}
        look={isSilent ? "is-off" : ""}
        isEnabled={session !== null}
        onClick={call.toggleOutputMute}
      />
      <ControlButton
        title="Камера"
        Icon={cameraOn ? Video : VideoOff}
        look={cameraOn ? "is-active" : ""}
        isPressed={cameraOn}
        // A picture runs on while a lost connection waits for the next one.
        isEnabled={connected || cameraOn}
        onClick={call.toggleVideo}
      />
      <ControlButton
        title="Экран"
        Icon={MonitorUp}
        look={screenOn ? "is-active" : ""}
        isPressed={screenOn}
        isEnabled={connected || screenOn}
        onClick={() => session?.picker.toggleScreen()}
      />
      <AddParticipants />
      <ControlButton title="Завершить" Icon={PhoneOff} look="is-leave" onClick={call.endCall} />
    </div>
  );
}

/**
 * Offers to bring more people into the call, and renders nothing when that isn't possible.
 */
function AddParticipants() {
  const userId = useAuth((auth) => auth.user?.id);
  const dialogId = useDmCall(({ callState, dialog }) => {
    // Anybody may add people to a talk that isn't a group; in a group it takes the right to
    // invite.
    const isAllowed =
      !isLikelyGroupDialog(dialog, userId) || canInviteGroupParticipants(dialog, userId);
    // One value carries both the answer and the target. A connected call in a group without the
    // right to invite gives null, and so does an allowed one that still rings; otherwise it is the
    // id of the dialog.
    return callState.status === "connected" && dialog && isAllowed ? callState.dialogId : null;
  });
  // Compared with null and not tested for truth, so that only the missing id hides the button.
  return (
    dialogId !== null && (
      <ControlButton
        title="Добавить участников"
        Icon={UserPlus}
        onClick={() => askForCallParticipants(dialogId)}
      />
    )
  );
}
