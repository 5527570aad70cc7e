import type { Message, Id } from "../../core/records";
import { onTalkBegins } from "../../voice/talkBegins";
import type { Draft } from "../outbox/draft";
import { isVoiceRecordingSupported, voiceRecorder } from "../sound/voiceRecorder";
import type { RecordingState } from "../sound/voiceRecorder";
import type { ComposerPart, PartDependencies } from "./composerPart";
import type { NextMessage } from "./nextMessage";
import type { FileUploads } from "./waitingFiles";

const FREE_SECONDS = 60;

export interface VoiceMessages extends RecordingState {
  readonly startRecording: () => Promise<void>;
  /** Ends the recording and sends it. */
  readonly stopRecording: () => void;
  readonly cancelRecording: () => void;
  /** Ends the recording, which waits in its place until its author sends it. */
  readonly keepRecording: () => void;
}

/** A voice message goes to the place and answers the message that were chosen when it began. */
export function voiceMessages(
  shared: PartDependencies<VoiceMessages & NextMessage & Draft>,
  files: FileUploads,
): ComposerPart<VoiceMessages> {
  const { session, get, set, writableId, draftOf, write, post, keepBack } = shared;
  const recorder = voiceRecorder(shared);
  const keepRecording = (): void => recorder.end("kept");

  async function handOn(
    file: File,
    { placeId, replyTo, isKept }: { placeId: Id; replyTo: Message | null; isKept: boolean },
  ): Promise<void> {
    const failure = "Не удалось отправить голосовое сообщение.";
    const uploaded = await files.upload(placeId, [file], failure);
    if (!uploaded) return;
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
      recording: false,
      recordingSeconds: 0,
      recordingError: null,
      async startRecording() {
        const placeId = writableId();
        const { uploading, replyTo } = get();
        if (placeId === null || uploading || !isVoiceRecordingSupported()) return;
        const { subscriptionPremium, subscriptionPro } = session.getState().user ?? {};
        const limitSeconds = subscriptionPremium || subscriptionPro ? null : FREE_SECONDS;
        await recorder.start(limitSeconds, (file, fate) => {
          void handOn(file, { placeId, replyTo, isKept: fate === "kept" });
        });
      },
      stopRecording: () => recorder.end("sent"),
      cancelRecording: () => recorder.end("dropped"),
      keepRecording,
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
