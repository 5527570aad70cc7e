import type { Message, Id } from "../../core/records";
import { onTalkBegins } from "../../voice/talkBegins";
import type { Draft } from "../outbox/draft";
import type { Letter } from "../outbox/letters";
import { isVoiceRecordingSupported, voiceRecorder } from "../sound/voiceRecorder";
import type { RecordingState } from "../sound/voiceRecorder";
import type { ComposerPart, PartDependencies } from "./composerPart";
import type { NextMessage } from "./nextMessage";
import type { FileUploads } from "./waitingFiles";

const FREE_SECONDS = 60;
const UPLOAD_TEXTS = {
  label: "Загружаем голосовое сообщение...",
  failure: "Не удалось отправить голосовое сообщение.",
};

export interface VoiceMessages extends RecordingState {
  readonly startRecording: () => Promise<void>;
  /** Ends the recording and sends it. */
  readonly stopRecording: () => void;
  readonly cancelRecording: () => void;
  /** Ends the recording, which waits in its place until its author sends it. */
  readonly keepRecording: () => void;
  /** For a recording that is back. */
  readonly sendAgain: (letter: Letter) => void;
}

interface Meant {
  placeId: Id;
  replyTo?: Message | null;
  isKept?: boolean;
}

/** A voice message goes to the place where it began, and answers what the bar shows when it ends. */
export function voiceMessages(
  shared: PartDependencies<VoiceMessages & NextMessage & Draft>,
  files: FileUploads,
): ComposerPart<VoiceMessages> {
  const { session, media, outbox, get, set, openId, writableId, draftOf, write, post, keepBack } =
    shared;
  const recorder = voiceRecorder(shared);
  const keepRecording = (): void => recorder.end("kept");

  async function handOn(heard: File, { placeId, replyTo, isKept }: Meant): Promise<void> {
    const speaker = session.getState().user?.id;
    const { name, type } = heard;
    const recording = new File([await media.finish(heard)], name, { type });
    const uploaded = await files.upload(placeId, [recording], UPLOAD_TEXTS);
    if (session.getState().user?.id !== speaker) return;
    if (!uploaded) {
      // A file can be chosen again; nobody says the same thing twice.
      keepBack(placeId, { content: "", files: [], recording, replyTo });
      return;
    }
    const message = { content: "", files: uploaded, replyTo };
    if (!isKept) {
      get().stopTyping();
      post(placeId, message);
      if (get().replyTo?.id === replyTo?.id) set({ replyTo: null });
    } else if (draftOf(placeId).pendingFiles.length === 0) {
      write(placeId, { pendingFiles: uploaded });
    } else {
      keepBack(placeId, message);
    }
  }

  return {
    state: {
      awaitsMicrophone: false,
      recording: false,
      recordingSeconds: 0,
      recordingError: null,
      async startRecording() {
        const placeId = writableId();
        const isBusy = get().uploading.length > 0;
        if (placeId === null || isBusy || !isVoiceRecordingSupported()) return;
        const { subscriptionPremium, subscriptionPro } = session.getState().user ?? {};
        const limitSeconds = subscriptionPremium || subscriptionPro ? null : FREE_SECONDS;
        await recorder.start(limitSeconds, () => {
          const { replyTo } = get();
          return (file, fate) => void handOn(file, { placeId, replyTo, isKept: fate === "kept" });
        });
      },
      stopRecording: () => recorder.end("sent"),
      cancelRecording: () => recorder.end("dropped"),
      keepRecording,
      sendAgain(letter) {
        const placeId = openId();
        const { recording, replyTo } = letter.message;
        if (placeId === null || !recording) return;
        outbox.getState().drop(letter);
        void handOn(recording, { placeId, replyTo });
      },
    },
    enter() {
      // Whoever begins to talk speaks to somebody else from then on.
      const endListening = onTalkBegins(keepRecording);
      return () => {
        endListening();
        // Whoever leaves while he speaks has changed his mind.
        recorder.end("dropped");
      };
    },
  };
}
