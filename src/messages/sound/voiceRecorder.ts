import type { Clock } from "../../core/clock";
import { isRefusal } from "../../voice/session/sending/mediaErrorMessage";
import { storedAudioInputId } from "../../voice/voiceStore";
import { getVoiceExtension, pickVoiceMimeType } from "./recorderTypes";
import { withSoundIndex } from "./soundIndex";

const TICK_MS = 250;
/** The timers of a hidden page may come a minute late: what is longer was a sleep. */
const SLEEP_MS = 70_000;
const RECORDING_FAILED = "Не удалось записать аудио.";
const LIMIT_REACHED = "Лимит 1 минута. Для Premium/PRO без ограничений.";

/** What a recording needs of the platform. */
export interface VoiceMedia {
  openMicrophone: () => Promise<MediaStream>;
  /** An empty type leaves the choice to the recorder. */
  createRecorder: (microphone: MediaStream, mimeType: string) => MediaRecorder;
  /** Makes a recording one that all browsers play. */
  finish: (recording: Blob) => Promise<Blob>;
}

export const pageVoiceMedia: VoiceMedia = {
  async openMicrophone() {
    const open = (audio: MediaTrackConstraints | true): Promise<MediaStream> =>
      navigator.mediaDevices.getUserMedia({ audio });
    const chosenId = storedAudioInputId.read();
    if (chosenId === "") return open(true);
    // As a mere wish Chromium passes it over. Where it is gone or busy, another microphone will do.
    return open({ deviceId: { exact: chosenId } }).catch((error: unknown) => {
      if (isRefusal(error)) throw error;
      return open(true);
    });
  },
  createRecorder: (microphone, mimeType) =>
    new MediaRecorder(microphone, mimeType ? { mimeType } : undefined),
  finish: withSoundIndex,
};

export function isVoiceRecordingSupported(): boolean {
  // An insecure page has no media devices.
  return Boolean(navigator.mediaDevices) && typeof MediaRecorder !== "undefined";
}

export interface RecordingState {
  /** The microphone is not open yet: its user may have to allow it first. */
  readonly awaitsMicrophone: boolean;
  readonly recording: boolean;
  readonly recordingSeconds: number;
  readonly recordingError: string | null;
}

interface RecorderDependencies {
  clock: Clock;
  media: VoiceMedia;
  set: (changes: Partial<RecordingState>) => void;
}

/** What becomes of a recording. One that is kept waits for its author. */
type Fate = "sent" | "kept" | "dropped";

interface VoiceRecorder {
  /** Does nothing while another recording runs or waits for the microphone. */
  start: (limitSeconds: number | null, onEnd: OnEnd) => Promise<void>;
  /** Ends the recording, or the question for the microphone. */
  end: (fate: Fate) => void;
}

/** Asked at the very end who takes the file, which comes a moment later: by then the user may be elsewhere. */
type OnEnd = () => (file: File, fate: Exclude<Fate, "dropped">) => void;

export function voiceRecorder({ clock, media, set }: RecorderDependencies): VoiceRecorder {
  /** How to end what the user has begun; null when nothing runs. */
  let current: { end: (fate: Fate) => void } | null = null;

  async function start(limitSeconds: number | null, onEnd: OnEnd): Promise<void> {
    if (current) return;
    let microphone: MediaStream | null = null;
    let recorder: MediaRecorder | null = null;
    let cancelTick = (): void => {};
    let fate: Fate = "sent";
    let take: ReturnType<OnEnd> | null = null;
    const chunks: Blob[] = [];

    const recording = {
      end(next: Fate): void {
        if (next !== "sent") fate = next;
        if (current === recording) {
          current = null;
          take = onEnd();
          set({ awaitsMicrophone: false, recording: false, recordingSeconds: 0 });
        }
        cancelTick();
        if (recorder && recorder.state !== "inactive") recorder.stop();
        for (const track of microphone?.getTracks() ?? []) track.stop();
      },
    };

    function fail(recordingError: string, heard: Fate = "dropped"): void {
      recording.end(heard);
      set({ recordingError });
    }

    current = recording;
    set({ awaitsMicrophone: true, recordingError: null });
    try {
      const opened = await media.openMicrophone();
      microphone = opened;
      if (current !== recording) {
        recording.end("dropped");
        return;
      }
      const mimeType = pickVoiceMimeType();
      recorder = media.createRecorder(opened, mimeType);
      recorder.addEventListener("dataavailable", ({ data }) => {
        if (data.size > 0) chunks.push(data);
      });
      recorder.addEventListener("error", () => fail(RECORDING_FAILED, "kept"));
      recorder.addEventListener("stop", () => {
        // Not by the user: the microphone has gone, and he may have been in the middle of a word.
        if (current === recording) recording.end("kept");
        if (fate === "dropped") return;
        const type = mimeType || chunks[0]?.type || "audio/webm";
        const name = `voice-${clock.now()}.${getVoiceExtension(type)}`;
        const file = new File(chunks, name, { type });
        if (file.size > 0) take?.(file, fate);
        else set({ recordingError: RECORDING_FAILED });
      });
      recorder.start();
    } catch (error) {
      if (current === recording) fail(startFailure(error));
      return;
    }

    const startedAt = clock.now();
    let tickedAt = startedAt;
    function tick(): void {
      const now = clock.now();
      if (now - tickedAt > SLEEP_MS) {
        recording.end("kept");
        return;
      }
      tickedAt = now;
      const seconds = Math.floor((now - startedAt) / 1000);
      if (limitSeconds !== null && seconds >= limitSeconds) {
        recording.end("sent");
        set({ recordingError: LIMIT_REACHED });
        return;
      }
      set({ recordingSeconds: seconds });
      cancelTick = clock.after(TICK_MS, tick);
    }
    set({ awaitsMicrophone: false, recording: true });
    tick();
  }

  return { start, end: (fate) => current?.end(fate) };
}

function startFailure(error: unknown): string {
  switch (error instanceof Error ? error.name : "") {
    case "NotAllowedError":
    case "SecurityError":
      return "Доступ к микрофону запрещен.";
    case "NotFoundError":
    case "DevicesNotFoundError":
      return "Микрофон не найден.";
    default:
      return "Не удалось запустить запись.";
  }
}
