import { Mic, Square, X } from "lucide-react";
import { useStore } from "zustand";
import { formatDuration } from "../sound/durations";
import { useChat } from "../chatContext";

/** How long the recording has been running, and its two ends: sent or dropped. */
export function VoiceRecording() {
  const { composer } = useChat();
  const recording = useStore(composer, (state) => state.recording);
  const seconds = useStore(composer, ({ recordingSeconds }) => recordingSeconds);
  const { stopRecording, cancelRecording } = composer.getState();
  if (!recording) return null;
  return (
    <div className="composer-recording">
      <span className="tabular">{formatDuration(seconds)}</span>
      <button type="button" className="btn-icon" title="Остановить запись" onClick={stopRecording}>
        <Square aria-hidden size={18} strokeWidth={1.75} />
      </button>
      <button type="button" className="btn-icon" title="Отменить" onClick={cancelRecording}>
        <X aria-hidden size={18} strokeWidth={1.75} />
      </button>
    </div>
  );
}

export function VoiceButton() {
  const { composer } = useChat();
  const recording = useStore(composer, (state) => state.recording);
  const uploading = useStore(composer, (state) => state.uploading);
  if (recording) return null;
  return (
    <button
      type="button"
      className="btn-icon composer-voice"
      title="Голосовое сообщение"
      disabled={uploading}
      onClick={() => void composer.getState().startRecording()}
    >
      <Mic aria-hidden size={20} strokeWidth={1.75} />
    </button>
  );
}
