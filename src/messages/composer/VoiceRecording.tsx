import { Mic, Square, X } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { pressOnce } from "../../ui/pressOnce";
import { formatDuration } from "../sound/durations";
import { isVoiceRecordingSupported } from "../sound/voiceRecorder";
import { useChat } from "../chatContext";
import { leaveFocusToField } from "../leaveFocusToField";

/** How long the recording has been running, and how to drop it. */
export function VoiceRecording() {
  const { composer } = useChat();
  const recording = useStore(composer, (state) => state.recording);
  const seconds = useStore(composer, ({ recordingSeconds }) => recordingSeconds);
  const { cancelRecording, keepRecording } = composer.getState();
  // Where a call covers the chat nobody could end it any more.
  useEffect(() => keepRecording, [keepRecording]);
  if (!recording) return null;
  return (
    <div ref={leaveFocusToField} className="composer-recording">
      <span className="tabular">{formatDuration(seconds)}</span>
      <IconButton icon={X} label="Отменить" onClick={cancelRecording} />
    </div>
  );
}

/** Begins a recording, and ends it in the same place. */
export function VoiceButton() {
  const { kind, composer } = useChat();
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  const recording = useStore(composer, (state) => state.recording);
  const isBusy = useStore(
    composer,
    (state) => state.awaitsMicrophone || (!state.recording && state.uploading.length > 0),
  );
  const { startRecording, stopRecording } = composer.getState();
  // Also when the right to write is withdrawn: the microphone is open.
  if (!recording && !(canWrite && isVoiceRecordingSupported())) return null;
  return (
    <IconButton
      icon={recording ? Square : Mic}
      size={20}
      label={recording ? "Остановить запись" : "Голосовое сообщение"}
      className={`composer-voice ${recording ? "is-recording" : ""}`}
      {...pressOnce(recording ? stopRecording : () => void startRecording(), isBusy)}
    />
  );
}
