import type { Message, Id } from "../../core/records";
import type { Draft } from "../outbox/outboxStore";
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
}

/** A voice message goes to the place and answers the message that were chosen when it began. */
export function voiceMessages(
  shared: PartDependencies<VoiceMessages & NextMessage & Draft>,
  files: FileUploads,
): ComposerPart<VoiceMessages> {
  const { session, get, set, writableId, post } = shared;
  const recorder = voiceRecorder(shared);

  async function send(placeId: Id, replyTo: Message | null, file: File): Promise<void> {
    const failure = "Не удалось отправить голосовое сообщение.";
    const uploaded = await files.upload(placeId, [file], failure);
    if (!uploaded) return;
    get().stopTyping();
    post(placeId, { content: "", files: uploaded, replyTo });
    if (get().replyTo?.id === replyTo?.id) set({ replyTo: null });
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
        await recorder.start(limitSeconds, (file) => void send(placeId, replyTo, file));
      },
      stopRecording: recorder.stop,
      cancelRecording: recorder.cancel,
    },
    // Whoever leaves while he speaks has changed his mind.
    enter: () => recorder.cancel,
  };
}
