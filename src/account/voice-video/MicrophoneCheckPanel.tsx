/*
 * Controls the microphone check: one button starts and stops it, another reads the audio devices
 * anew, and a bar shows the level. The check lives in a store of the account settings, and the
 * refresh comes from the voice context.
 */
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { ErrorText } from "../../ui/states/ErrorText";
import { useVoice } from "../../voice/VoiceProvider";
import { useAccountSettings } from "../accountSettings";

export function MicrophoneCheckPanel() {
  const refresh = useVoice((voice) => voice.refreshAudioDevices);
  const { microphone } = useAccountSettings();
  // State is picked field by field because `level` in the same store changes constantly;
  // subscribing to the whole would redraw the panel each time.
  const isRunning = useStore(microphone, (check) => check.isRunning);
  const error = useStore(microphone, (check) => check.error);
  // Shown only while there is no error, which takes its place.
  const hint = isRunning
    ? "Говорите в микрофон..."
    : "Нажмите «Проверить микрофон», чтобы увидеть шкалу.";
  return (
    <div className="raised account-check">
      <div className="account-actions">
        <button
          type="button"
          className="btn-ghost"
          aria-pressed={isRunning}
          onClick={microphone.getState().toggle}
        >
          {isRunning ? "Остановить проверку" : "Проверить микрофон"}
        </button>
        <button type="button" className="btn-ghost" onClick={() => void refresh()}>
          Обновить устройства
        </button>
      </div>
      <LevelBar />
      {error ? <ErrorText>{error}</ErrorText> : <p className="caption">{hint}</p>}
    </div>
  );
}

/** Alone with the level, which changes many times a second. */
function LevelBar() {
  // Handed to the stylesheet as a custom property, which `CSSProperties` doesn't know, hence the
  // cast.
  const level = useStore(useAccountSettings().microphone, (check) => check.level);
  return (
    <div className="progress account-level-bar" style={{ "--progress": level } as CSSProperties} />
  );
}
