import type { Id } from "../../../core/records";
import {
  clampVolume,
  saveVolume,
  SCREEN_SHARE_AUDIO_VOLUME_KEY,
  USER_VOLUME_KEY,
  volumeOf,
} from "../../settings/listeningPreferences";
import { mediaErrorName } from "../sending/mediaErrorMessage";
import { saveVoiceSetting } from "../../settings/voiceSettings";
import type { TalkingRoom } from "../talkingRoom";
import { isOutputMuted } from "../roomState";

export type AudioRole = "voice" | "screen";

/** How the member hears the others. */
export interface AudioOutput {
  /** For every audio element that the view shows; null when it goes away. */
  readonly registerAudioElement: (
    userId: Id,
    element: HTMLAudioElement | null,
    stream?: MediaStream,
    role?: AudioRole,
  ) => void;
  /** Within a press of the user: gets past the browser's block. */
  readonly unlockAudio: () => Promise<void>;
  readonly updateOutputVolume: (value: unknown) => void;
  readonly toggleOutputMute: () => void;

  /** From 0 to 1. */
  readonly updateUserVolume: (userId: Id, value: unknown) => void;
  readonly updateScreenShareAudioVolume: (userId: Id, value: unknown) => void;
  /** The session is over. */
  readonly end: () => void;
}

/** Who has paused the sound may still need the device. */
const PLAY_AGAIN_MS = 1000;

interface Playing {
  element: HTMLAudioElement;
  userId: Id;
  role: AudioRole;
}

export function audioOutput(room: TalkingRoom): AudioOutput {
  const { kind, state, dependencies, signalling, audio } = room;
  const { voice, clock, page } = dependencies;
  const playing = new Map<string, Playing>();

  function loudnessOf({ userId, role }: Playing): number {
    const now = state.getState();
    const volumes = role === "screen" ? now.screenShareAudioVolumes : now.userVolumes;
    return isOutputMuted(now) || kind.isUnwanted?.(userId)
      ? 0
      : clampVolume(now.settings.outputVolume * volumeOf(volumes, userId));
  }

  function applyVolume(entry: Playing): void {
    const loudness = loudnessOf(entry);
    // Phones leave the volume to their own buttons: there nothing else silences an element.
    entry.element.muted = loudness === 0;
    entry.element.volume = loudness;
  }

  async function applySinkId({ element }: Playing): Promise<void> {
    const deviceId = voice.getState().audioOutputId;
    if (typeof element.setSinkId !== "function") return;
    try {
      // The empty name is the system's device in every browser, "default" only in some.
      await element.setSinkId(deviceId);
    } catch {
      // Until the microphone is allowed, a device that is there is refused as well. The list tells whether it is gone.
      if (deviceId) void voice.getState().refreshAudioDevices();
    }
  }

  async function play({ element }: Playing): Promise<void> {
    try {
      await element.play();
      state.setState({ audioUnlockNeeded: false });
    } catch (error) {
      // A stream that changed or went meanwhile is no refusal.
      if (mediaErrorName(error) !== "AbortError") state.setState({ audioUnlockNeeded: true });
    }
  }

  function each(job: (entry: Playing) => unknown): void {
    for (const entry of playing.values()) void job(entry);
  }

  const output: AudioOutput = {
    registerAudioElement(userId, element, stream, role = "voice") {
      const key = `${role}:${userId}`;
      if (!element) {
        playing.delete(key);
        return;
      }
      const entry = { element, userId, role };
      playing.set(key, entry);
      if (stream && element.srcObject !== stream) element.srcObject = stream;
      applyVolume(entry);
      // A new element plays on the system's device by itself: to set it would interrupt all the others.
      if (voice.getState().audioOutputId) void applySinkId(entry);
      // A phone call or a headset's button pauses it, and nothing else would start it again.
      element.onpause = () =>
        void clock.after(PLAY_AGAIN_MS, () => {
          if (playing.get(key) === entry) void play(entry);
        });
      void play(entry);
    },
    async unlockAudio() {
      // Both within the press itself: later the browser may have forgotten it.
      const resumed = audio.resumeAudioContext(audio.ensureAudioContext());
      state.setState({ audioUnlockNeeded: false });
      each(applyVolume);
      each(play);
      await resumed;
    },
    updateOutputVolume: (value) => saveVoiceSetting("voiceOutputVolume", clampVolume(value)),
    toggleOutputMute() {
      const outputMuted = !state.getState().outputMuted;
      dependencies.playToggleSound(!outputMuted);
      state.setState({ outputMuted });
    },

    updateUserVolume: (userId, value) =>
      state.setState(({ userVolumes }) => ({
        userVolumes: saveVolume(USER_VOLUME_KEY, userVolumes, userId, value),
      })),
    updateScreenShareAudioVolume: (userId, value) =>
      state.setState(({ screenShareAudioVolumes }) => ({
        screenShareAudioVolumes: saveVolume(
          SCREEN_SHARE_AUDIO_VOLUME_KEY,
          screenShareAudioVolumes,
          userId,
          value,
        ),
      })),

    end: () => state.setState({ audioUnlockNeeded: false }),
  };

  function tellOutputMute(isTalking: boolean, outputMuted: boolean): void {
    if (!isTalking) return;
    signalling.emitVoiceAsync("outputMute", { outputMuted }).catch(() => {
      // The others see one mark less.
    });
  }

  room.follow(
    () => [state.getState().serverDeafened, ...[...playing.values()].map(loudnessOf)],
    () => each(applyVolume),
  );
  // An element that has got another track, or may be heard again, doesn't start by itself everywhere.
  room.follow(
    () => {
      const { remoteStreams, remoteScreenAudioStreams, serverDeafened } = state.getState();
      return [remoteStreams, remoteScreenAudioStreams, serverDeafened];
    },
    () => each(play),
  );
  room.follow(
    () => {
      const { audioOutputId, audioOutputDevices } = voice.getState();
      return [audioOutputId, audioOutputDevices.some(({ deviceId }) => deviceId === audioOutputId)];
    },
    () => each(applySinkId),
  );
  // A page that may listen may also play: what was blocked while the browser's question stood starts by itself.
  room.follow(
    () => [state.getState().microphoneOn],
    () => {
      if (state.getState().audioUnlockNeeded) each(play);
    },
  );
  room.follow(() => [room.isTalking(), state.getState().outputMuted], tellOutputMute);
  room.onClose(
    page.onPress(() => {
      const { connected, audioUnlockNeeded } = state.getState();
      const isAsleep = audio.current !== null && audio.current.state !== "running";
      if (audioUnlockNeeded || (connected && isAsleep)) void output.unlockAudio();
    }),
  );
  return output;
}
