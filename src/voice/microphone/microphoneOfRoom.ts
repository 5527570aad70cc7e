/*
 * Adapts a guild's voice room to the session that the microphone code works with. Questions are
 * answered from the room's state, its producers and the voice store at the moment of the call, so
 * a long capture sees changes made meanwhile. Results go the other way, into the producer slot,
 * the signalling and the room's state. Failure, lost input and recovery all write the same error
 * field, so the latest one is what stands there.
 */
import { guildIdOf, toId } from "../../core/recordFields";
import { captureSettingsOf } from "../settings/captureSettings";
import { describeMediaError } from "../session/mediaErrorMessage";
import type { MicrophoneSession } from "./microphoneOwner";
import type { MediaRoom } from "../session/voiceRoom";
import type { OwnProducer } from "../session/producers";
import { isEffectivelyMuted } from "../session/roomState";

const UNAVAILABLE = "Микрофон недоступен. Вы подключены в режиме прослушивания.";
const INPUT_LOST = "Выбранный микрофон недоступен. Используется системное устройство.";

/** What the microphone needs to know of the room, and what the room learns from it. */
export function microphoneSession(room: MediaRoom): MicrophoneSession<OwnProducer> {
  // The session object is kept whole because its sendTransport and notice are read later; copies
  // taken here would go stale.
  const { state, session, dependencies, signalling, producers, remoteMedia } = room;
  const { voice } = dependencies;

  return {
    audio: room.audio,
    isMuted: () => isEffectivelyMuted(state.getState()),
    // Pictures, paused consumers and ended tracks are left out, since the echo canceller needs
    // only what can be heard now.
    farEndTracks: () =>
      [...remoteMedia.consumers.values()]
        .filter(({ kind, paused, track }) => {
          return kind === "audio" && !paused && track.readyState !== "ended";
        })
        .map(({ track }) => track),
    // The device comes from the voice store, the other settings from the room, so both must be
    // read together.
    settings: () => captureSettingsOf(state.getState().settings, voice.getState().audioInputId),
    holdSession: room.holdSession,
    isConnected: () => state.getState().connected,
    // The returned function stays bound to the transport found now, even if the session gets
    // another one later.
    produce() {
      const { sendTransport } = session;
      return sendTransport && ((options) => sendTransport.produce(options));
    },

    slot: {
      get: () => producers.get("microphone"),
      put(producer) {
        producers.put("microphone", producer);
        const { channelId } = state.getState();
        dependencies.diagnostics()?.printSnapshot("guild-startAudio:committed", { channelId });
      },
      // The others would see a member who seems to speak, and get his next microphone beside this one.
      close: () => void producers.closeProducer("microphone"),
    },
    sendPaused: (producerId, isPaused) =>
      signalling.emitVoiceAsync(isPaused ? "voice.pauseProducer" : "voice.resumeProducer", {
        producerId,
      }),

    onPublished(stream) {
      const ownId = room.ownId();
      // Without an own id there is nobody to register as speaking, but the device list is
      // refreshed all the same.
      if (ownId !== null) room.speaking.registerAnalyser(ownId, stream);
      // Only now does the browser tell the names of the devices.
      void voice.getState().refreshAudioDevices();
    },
    onNoiseRuntime: (noiseSuppressionRuntime) => state.setState({ noiseSuppressionRuntime }),
    onFailure: (error, message = UNAVAILABLE) =>
      state.setState({ error: describeMediaError(error, message) }),
    onInputLost() {
      // The choice is reset in the store that settings() reads, so the next capture no longer asks
      // for the lost device.
      voice.getState().setAudioInputId("");
      state.setState({ error: INPUT_LOST });
    },
    // Puts the session's own notice back instead of emptying the field, so that a microphone
    // message does not wipe it out for good.
    onInputFine: () => state.setState({ error: session.notice }),
    telemetry: {
      source: "guild_voice",
      // A function, because channel, voice session and user can change between two reports.
      subject() {
        const { voiceChannel } = voice.getState();
        const channelId = toId(voiceChannel?.id);
        return {
          guildId: guildIdOf(voiceChannel),
          channelId,
          scopeId: channelId,
          voiceSessionId: session.voiceSessionId,
          userId: room.ownId(),
        };
      },
      sent: new Map(),
    },
  };
}
