import { toId } from "../core/recordFields";
import { whenChanged } from "../core/whenChanged";
import { captureSettingsOf } from "../voice/captureSettings";
import { describeMediaError } from "../voice/mediaErrorMessage";
import { createVoiceMicrophone } from "../voice/voiceMicrophone";
import type { VoiceMicrophone } from "../voice/voiceMicrophone";
import type { SentReports } from "../voice/voiceTelemetry";
import type { GuildVoiceRoom, RoomMicrophone } from "./guildVoiceRoom";
import type { OwnProducer } from "./producers";
import { MICROPHONE_UNAVAILABLE } from "./publishMicrophone";
import { isEffectivelyMuted } from "./roomState";

const INPUT_LOST = "Выбранный микрофон недоступен. Используется системное устройство.";

/** The microphone of the room: published, muted and captured anew as its state and the settings want it. */
export function roomMicrophone(room: GuildVoiceRoom): RoomMicrophone {
  const { state } = room;
  const { voice } = room.surroundings;
  const microphone = engineFor(room, handleMicFailure);

  function handleMicFailure(
    error: unknown,
    fallback = MICROPHONE_UNAVAILABLE,
    { atOnce = false }: { atOnce?: boolean } = {},
  ): void {
    const message = describeMediaError(error, fallback, "mic");
    const isHeld = state.getState().connecting && !atOnce;
    state.setState(isHeld ? { pendingMicNotice: message } : { error: message });
  }

  function showHeldNotice(): void {
    const { connected, pendingMicNotice } = state.getState();
    if (connected && pendingMicNotice !== null) {
      state.setState({ error: pendingMicNotice, pendingMicNotice: null });
    }
  }

  room.onClose(
    whenChanged([state], () => [isEffectivelyMuted(state.getState())], microphone.applyMute),
  );
  room.onClose(
    whenChanged(
      [state],
      () => [state.getState().remoteStreams, state.getState().remoteScreenAudioStreams],
      microphone.applyFarEnd,
    ),
  );
  room.onClose(
    whenChanged(
      [state, voice],
      () => [state.getState().connected, state.getState().settings, voice.getState().audioInputId],
      () => {
        if (state.getState().connected) void microphone.applySettings();
      },
    ),
  );
  room.onClose(
    whenChanged(
      [state],
      () => [state.getState().connected, state.getState().pendingMicNotice],
      showHeldNotice,
    ),
  );

  return {
    start: microphone.start,
    restart: microphone.restart,
    handleMicFailure,
    end: microphone.end,
  };
}
