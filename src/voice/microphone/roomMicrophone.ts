import { buildVoiceNoiseSuppressionRuntimeState } from "./noiseSuppressionRuntime";
import { createVoiceMicrophone } from "./voiceMicrophone";
import type { VoiceMicrophone } from "./voiceMicrophone";
import type { MediaRoom } from "../session/voiceRoom";
import { microphoneSession } from "./microphoneOfRoom";
import { isEffectivelyMuted } from "../session/roomState";

/** The microphone of the room: published, muted and captured anew as the room and the settings want it. */
export function roomMicrophone(room: MediaRoom): VoiceMicrophone {
  const { state, dependencies, follow } = room;
  const { voice } = dependencies;
  const microphone = createVoiceMicrophone(microphoneSession(room));

  follow(() => [isEffectivelyMuted(state.getState())], microphone.applyMute);
  follow(() => {
    const { remoteStreams, remoteScreenAudioStreams } = state.getState();
    return [remoteStreams, remoteScreenAudioStreams];
  }, microphone.applyFarEnd);
  follow(
    () => [state.getState().connected, state.getState().settings, voice.getState().audioInputId],
    () => {
      if (state.getState().connected) void microphone.applySettings();
    },
  );
  // Until a microphone has been captured as asked. What the last one came to stays true otherwise.
  follow(
    () => [state.getState().settings.noiseSuppressionModeSetting],
    () => {
      const requestedMode = state.getState().settings.noiseSuppressionModeSetting;
      const engine = requestedMode === "off" ? "off" : "browser";
      const runtime = buildVoiceNoiseSuppressionRuntimeState({ requestedMode, engine });
      state.setState({ noiseSuppressionRuntime: runtime });
    },
  );

  /** A microphone that was plugged in, or is free again, takes the place of one that is missing. */
  function recoverInput(): void {
    const { connected, voicePermissions, serverMuted, serverDeafened } = state.getState();
    if (connected && voicePermissions.speak && !serverMuted && !serverDeafened) {
      void microphone.start();
    }
  }

  // Missing on pages that the browser holds for insecure.
  const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
  mediaDevices?.addEventListener("devicechange", recoverInput);
  room.onClose(() => mediaDevices?.removeEventListener("devicechange", recoverInput));
  return microphone;
}
