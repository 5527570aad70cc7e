import type { GuildMessage, Id } from "../../core/records";
import { isVoiceRecordingSupported, voiceRecorder } from "../sound/voiceRecorder";
import type { RecordingState } from "../sound/voiceRecorder";
import type { FilesPart } from "./waitingFiles";
import type { PartDependencies, ComposerPart } from "./composerStore";

const FREE_SECONDS = 60;

export interface VoiceMessages extends RecordingState {
  readonly startRecording: () => Promise<void>;
  /** Ends the recording and sends it. */
  readonly stopRecording: () => void;
  readonly cancelRecording: () => void;
}

/** A voice message goes to the channel and answers the message that were chosen when it began. */
export function voiceMessages(
  shared: PartDependencies,
  files: FilesPart,
): ComposerPart<VoiceMessages> {
  const { gateway, session, guild, get, set, writableChannelId } = shared;
  const recorder = voiceRecorder(shared);

  async function send(channelId: Id, replyTo: GuildMessage | null, file: File): Promise<void> {
    const failure = "Не удалось отправить голосовое сообщение.";
    const attachment = await files.upload(channelId, file, failure);
    if (!attachment) return;
    get().stopTyping();
    // Unlike a text it stands in no field: without a connection the gateway keeps it until there is one.
    const { fileUrl } = attachment;
    gateway.emit("message.send", { channelId, content: "", fileUrl, replyToId: replyTo?.id });
    if (get().replyTo?.id === replyTo?.id) set({ replyTo: null });
  }

  return {
    state: {
      recording: false,
      recordingSeconds: 0,
      recordingError: null,
      async startRecording() {
        const channelId = writableChannelId();
        const { uploading, replyTo } = get();
        const isTextChannel = guild.getState().activeChannel?.type === "text";
        if (channelId === null || uploading || !isTextChannel || !isVoiceRecordingSupported()) {
          return;
        }
        const { subscriptionPremium, subscriptionPro } = session.getState().user ?? {};
        const limitSeconds = subscriptionPremium || subscriptionPro ? null : FREE_SECONDS;
        await recorder.start(limitSeconds, (file) => void send(channelId, replyTo, file));
      },
      stopRecording: recorder.stop,
      cancelRecording: recorder.cancel,
    },
    // Whoever leaves while he speaks has changed his mind.
    enter: () => recorder.cancel,
  };
}
