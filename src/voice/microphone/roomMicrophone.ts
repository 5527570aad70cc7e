import type { MediaRoom } from "../session/mediaRoom";
import type { OwnProducer } from "../session/sending/producers";
import { isEffectivelyMuted } from "../session/ownMicrophone";
import { shut } from "../session/ownWishes";
import { publishTrack } from "../session/sending/publishTrack";
import {
  describeMediaError,
  isChosenDeviceGone,
  isRefusal,
} from "../session/sending/mediaErrorMessage";
import { hasMicrophone } from "../settings/audioDevices";
import { captureSettingsOf } from "../settings/captureSettings";
import type { MicrophoneSession } from "./microphoneSession";
import { buildVoiceNoiseSuppressionRuntimeState } from "./noiseSuppressionRuntime";
import { createVoiceMicrophone } from "./voiceMicrophone";
import type { VoiceMicrophone } from "./voiceMicrophone";

const LOST = "Микрофон отключен или устройство потеряно.";
/** Whoever changes his headset within this time goes on talking. */
const CHANGED_WITHIN_MS = 15_000;
/** Firefox ends a lost microphone only after it has told that the devices have changed. */
const LOOK_FOR_ANOTHER_MS = 500;
const NOT_CHANGED = "Не удалось обновить микрофон. Используем предыдущие настройки.";
const INPUT_LOST = "Выбранный микрофон недоступен. Используется системное устройство.";

/** The microphone of the room: published, muted and captured anew as the room and the settings want it. */
export function roomMicrophone(room: MediaRoom): VoiceMicrophone {
  const { state, dependencies, follow } = room;
  const { voice } = dependencies;
  const microphone = createVoiceMicrophone(sessionOf(room, recoverInput));

  follow(() => [isEffectivelyMuted(state.getState())], microphone.applyMute);
  follow(() => {
    const { remoteStreams, remoteScreenAudioStreams } = state.getState();
    return [remoteStreams, remoteScreenAudioStreams];
  }, microphone.applyFarEnd);
  follow(
    () => [state.getState().connected, state.getState().settings, voice.getState().audioInputId],
    (connected) => {
      if (connected) void microphone.applySettings();
    },
  );
  // Until a microphone has been captured as asked. What the last one came to stays true otherwise.
  follow(
    () => [state.getState().settings.noiseSuppressionModeSetting],
    (requestedMode) => {
      const engine = requestedMode === "off" ? "off" : "browser";
      const runtime = buildVoiceNoiseSuppressionRuntimeState({ requestedMode, engine });
      state.setState({ noiseSuppressionRuntime: runtime });
    },
  );

  /**
   * A microphone that was plugged in, or is free again, takes the place of one that is missing. Who only listened
   * until then opens it himself.
   */
  async function recoverInput(): Promise<void> {
    const isCurrent = room.holdSession();
    const devices = await navigator.mediaDevices.enumerateDevices().catch(() => []);
    const { voicePermissions, serverMuted, serverDeafened } = state.getState();
    const maySpeak = voicePermissions.speak && !serverMuted && !serverDeafened;
    // Where there is none, an attempt would only fail, and tell him so once more.
    if (isCurrent() && maySpeak && hasMicrophone(devices)) await microphone.start();
  }

  // Missing on pages that the browser holds for insecure.
  const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
  const onChange = (): void => void recoverInput();
  mediaDevices?.addEventListener("devicechange", onChange);
  room.onClose(() => mediaDevices?.removeEventListener("devicechange", onChange));
  return microphone;
}

/** What the microphone needs to know of the room, and what the room learns from it. */
function sessionOf(
  room: MediaRoom,
  recoverInput: () => Promise<void>,
): MicrophoneSession<OwnProducer> {
  const { kind, state, session, dependencies, signalling, producers, remoteMedia } = room;
  const { voice } = dependencies;
  /** He has said no to the browser's question: only his own press puts it again. */
  let hasRefused = false;

  /** Later it may be there again, and whoever only listens would be heard without knowing it. */
  function shutUnheard(): void {
    if (!state.getState().microphoneOn) shut(state, "microphone");
  }

  function waitForAnother(): void {
    const isCurrent = room.holdSession();
    dependencies.clock.after(CHANGED_WITHIN_MS, () => isCurrent() && shutUnheard());
  }

  return {
    audio: room.audio,
    clock: dependencies.clock,
    isMuted: () => isEffectivelyMuted(state.getState()),
    farEndTracks: () =>
      [...remoteMedia.consumers.values()]
        .filter(({ kind: media, paused, track }) => {
          return media === "audio" && !paused && track.readyState !== "ended";
        })
        .map(({ track }) => track),
    settings: () => captureSettingsOf(state.getState().settings, voice.getState().audioInputId),
    holdSession: room.holdSession,
    isConnected: () => state.getState().connected,
    produce() {
      const { sendTransport } = session;
      if (hasRefused && !state.getState().wishes.microphone) return null;
      return sendTransport && ((options) => publishTrack(sendTransport, options));
    },

    slot: {
      get: () => producers.get("microphone"),
      put(producer) {
        producers.put("microphone", producer);
        const place = { [kind.key]: state.getState().roomId };
        dependencies.diagnostics()?.printSnapshot(`${kind.owner}-startAudio:committed`, place);
      },
      // The others would see a member who seems to speak, and get his next microphone beside this one.
      close: () => void producers.closeProducer("microphone"),
    },
    sendPaused: (producerId, isPaused) =>
      signalling.emitVoiceAsync(isPaused ? "pauseProducer" : "resumeProducer", { producerId }),

    onPublished(stream) {
      hasRefused = false;
      const ownId = room.ownId();
      if (ownId !== null) room.speaking.registerAnalyser(ownId, stream);
      // Only now does the browser tell the names of the devices.
      void voice.getState().refreshAudioDevices();
    },
    onNoiseRuntime: (noiseSuppressionRuntime) => state.setState({ noiseSuppressionRuntime }),
    onFailure(error) {
      hasRefused = isRefusal(error);
      // The session goes with its line, and the next one publishes the microphone as the user wants it.
      if (!signalling.isOnLine() && !hasRefused) return;
      const { voicePermissions, serverMuted, microphoneOn } = state.getState();
      if (isChosenDeviceGone(error)) waitForAnother();
      else shutUnheard();
      // A moderator may have been faster than the microphone.
      const isForbidden = !voicePermissions.speak;
      const whyNone = isForbidden
        ? kind.texts.whyNotSpeak(serverMuted)
        : describeMediaError(error, kind.texts.noMicrophone);
      room.tellError("microphone", microphoneOn ? NOT_CHANGED : whyNone);
    },
    onLost() {
      room.tellError("microphone", LOST);
      dependencies.clock.after(LOOK_FOR_ANOTHER_MS, () => void recoverInput());
      waitForAnother();
    },
    onInputLost() {
      voice.getState().setAudioInputId("");
      room.tellError("microphone", INPUT_LOST);
    },
    onInputFine: () => room.tellError("microphone", null),
    telemetry: {
      source: `${kind.owner}_voice`,
      subject: () => ({
        ...kind.telemetry(),
        voiceSessionId: session.voiceSessionId,
        userId: room.ownId(),
      }),
      sent: new Map(),
    },
  };
}
