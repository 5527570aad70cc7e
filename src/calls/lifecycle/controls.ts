/*
 * Carries the user's presses during a call to the voice session, or to the wishes in the media
 * store while no room is there yet. Camera and screen obey only in an outgoing or connected call;
 * the other controls do not look at the call's status.
 */
import { openByPress, shut } from "../../voice/session/ownWishes";
import { normalizeDmCallType } from "../dmCallState";
import type { DmCallOperations } from "../dmCallStore";
import { isMicrophoneOff } from "../../voice/session/ownMicrophone";
import type { CallBase } from "./callBase";

type Controls = Omit<
  DmCallOperations,
  "startOutgoingCall" | "acceptIncomingCall" | "rejectIncomingCall" | "endCall" | "endCallWith"
>;

/** What the user does to the microphone, the pictures and the sound of his call. */
export function callControls({ store, media, session, holdCall }: CallBase): Controls {
  // Looked up at each press, because the session may be absent now and there later. Without it
  // most presses simply do nothing.
  const room = () => session.getState()?.room;
  const pictures = () => session.getState()?.pictures;
  const isOn = (): boolean => {
    const { status } = store.getState().callState;
    return status === "outgoing" || status === "connected";
  };

  // This toggles, so `switchMedia` asks first whether a screen is already shown.
  async function startScreenShare(): Promise<void> {
    if (isOn()) await pictures()?.toggleScreen();
  }

  return {
    startScreenShare,
    // Asking for "audio" stops the pictures. "video" and "screen" only add theirs, and change
    // nothing if it is already on.
    async switchMedia(requestedType) {
      const type = normalizeDmCallType(requestedType);
      const { cameraOn, screenOn } = media.getState();
      if (!isOn()) return;
      if (type === "audio") pictures()?.stop();
      else if (type === "video" && !cameraOn) await pictures()?.toggleCamera();
      else if (type === "screen" && !screenOn) await startScreenShare();
    },
    toggleVideo() {
      if (isOn()) void pictures()?.toggleCamera();
    },
    toggleAudio() {
      const controls = room()?.controls;
      if (controls) controls.toggleMic();
      // The part that carries sound still loads, and begins with this wish.
      else if (isMicrophoneOff(media.getState())) openByPress(media, "microphone");
      else shut(media, "microphone");
    },
    async retryMic() {
      if (store.getState().micRetrying || !media.getState().connected) return;
      // Taken before the wait. If another call has begun when the restart is done, `micRetrying`
      // is that call's, and `closeCall` has already cleared this one's.
      const isMine = holdCall();
      store.setState({ micRetrying: true });
      openByPress(media, "microphone");
      await room()?.microphone.restart();
      if (isMine()) store.setState({ micRetrying: false });
    },
    toggleNoiseSuppression: () => room()?.controls.toggleNoiseSuppression(),
    updateMicGain: (gain) => room()?.controls.updateMicGain(gain),
    toggleOutputMute: () => room()?.output.toggleOutputMute(),
    updateOutputVolume: (volume) => room()?.output.updateOutputVolume(volume),
  };
}
