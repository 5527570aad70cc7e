/*
 * Joins one voice microphone to the state of the room. Changes in the room's state or the voice
 * store are watched through whenChanged and passed on as mute, far-end sound or new capture
 * settings, while failures travel back as an error text in the room's state. Each watch is handed
 * to room.onClose, so it ends with the room.
 */
import { whenChanged } from "../core/whenChanged";
import { describeMediaError } from "../voice/mediaErrorMessage";
import { buildVoiceNoiseSuppressionRuntimeState } from "../voice/noiseSuppressionRuntime";
import { createVoiceMicrophone } from "../voice/voiceMicrophone";
import type { GuildVoiceRoom, RoomMicrophone } from "./guildVoiceRoom";
import { microphoneSession } from "./microphoneSession";
import { MICROPHONE_UNAVAILABLE } from "./publishMicrophone";
import { isEffectivelyMuted } from "./roomState";

/** The microphone of the room: published, muted and captured anew as the room and the settings want it. */
export function roomMicrophone(room: GuildVoiceRoom): RoomMicrophone {
  const { state, surroundings } = room;
  const { voice } = surroundings;
  const microphone = createVoiceMicrophone(
    microphoneSession(room, ({ error, message }) => handleMicFailure(error, message)),
  );

  function handleMicFailure(
    error: unknown,
    fallback = MICROPHONE_UNAVAILABLE,
    { atOnce = false }: { atOnce?: boolean } = {},
  ): void {
    const message = describeMediaError(error, fallback, "mic");
    // A failure while connecting is parked in pendingMicNotice and shown once the room is
    // connected; with atOnce it goes straight to error.
    const isHeld = state.getState().connecting && !atOnce;
    state.setState(isHeld ? { pendingMicNotice: message } : { error: message });
  }

  function follow(read: () => readonly unknown[], react: () => void): void {
    room.onClose(whenChanged([state, voice], read, react));
  }

  follow(() => [isEffectivelyMuted(state.getState())], microphone.applyMute);
  follow(() => {
    const { remoteStreams, remoteScreenAudioStreams } = state.getState();
    return [remoteStreams, remoteScreenAudioStreams];
  }, microphone.applyFarEnd);
  follow(
    () => [state.getState().connected, state.getState().settings, voice.getState().audioInputId],
    () => {
      // A change of settings or input device before the connection does nothing here; becoming
      // connected is itself a watched change and applies them then.
      if (state.getState().connected) void microphone.applySettings();
    },
  );
  // Until a microphone has been captured as asked. What the last one came to stays true otherwise.
  follow(
    () => [state.getState().settings.noiseSuppressionModeSetting],
    () => {
      const requestedMode = state.getState().settings.noiseSuppressionModeSetting;
      // Every requested mode other than "off" is reported as "browser" for the time being.
      const engine = requestedMode === "off" ? "off" : "browser";
      const runtime = buildVoiceNoiseSuppressionRuntimeState({ requestedMode, engine });
      state.setState({ noiseSuppressionRuntime: runtime });
    },
  );
  follow(
    () => [state.getState().connected, state.getState().pendingMicNotice],
    () => {
      const { connected, pendingMicNotice } = state.getState();
      if (connected && pendingMicNotice !== null) {
        // Both fields change in one step. Clearing the notice changes a watched value again, and
        // the null check ends that second round.
        state.setState({ error: pendingMicNotice, pendingMicNotice: null });
      }
    },
  );

  return {
    start: microphone.start,
    restart: microphone.restart,
    handleMicFailure,
    end: microphone.end,
  };
}
