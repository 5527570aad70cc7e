import { Mic, Square, X } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { formatDuration } from "../sound/durations";
import { useChat } from "../chatContext";

/** How long the recording has been running, and its two ends: sent or dropped. */
export function VoiceRecording() {
  const { composer } = useChat();
  const recording = useStore(composer, (state) => state.recording);
  const seconds = useStore(composer, ({ recordingSeconds }) => recordingSeconds);
  const { stopRecording, cancelRecording, keepRecording } = composer.getState();
  // Where a call covers the chat nobody could end it any more.
  useEffect(() => keepRecording, [keepRecording]);
  if (!recording) return null;
  return (
    <div className="composer-recording">
      <span className="tabular">{formatDuration(seconds)}</span>
      <IconButton icon={Square} label="Остановить запись" onClick={stopRecording} />
      <IconButton icon={X} label="Отменить" onClick={cancelRecording} />
    </div>
  );
}

export function VoiceButton() {
  const { composer } = useChat();
  const recording = useStore(composer, (state) => state.recording);
  const uploading = useStore(composer, (state) => state.uploading.length > 0);
  if (recording) return null;
  return (
    <IconButton
      icon={Mic}
      size={20}
      label="Голосовое сообщение"
      className="composer-voice"
      disabled={uploading}
      onClick={() => void composer.getState().startRecording()}
    />
  );
}
