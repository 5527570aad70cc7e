/*
 * Lets the user choose a camera and try it out. The list of cameras and the trial picture come
 * from the camera store, while the chosen device is read from and written to the voice settings.
 */
import { Video } from "lucide-react";
import { useStore } from "zustand";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { deviceChoices } from "../../ui/forms/deviceChoices";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ErrorText } from "../../ui/states/ErrorText";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { useAccountSettings } from "../accountSettings";

export function CameraCard() {
  const { camera, voice } = useAccountSettings();
  // `isRunning` can hold before there is a `stream`: in that time the picture area is marked busy
  // and shows the icon, and the button already offers to stop.
  const { cameras, stream, isRunning, error, toggle } = useStore(camera);
  // The choice is only written to the settings here; this card doesn't restart a running trial
  // itself.
  const { settings, change } = useStore(voice);
  return (
    <SettingsCard title="Видео">
      <ChoiceField
        label="Камера"
        options={deviceChoices(cameras, "Камера")}
        value={settings.videoInputId}
        onChoose={(id) => change("videoInputId", id)}
      />
      <div className="account-camera" aria-busy={isRunning && !stream}>
        {stream ? (
          <StreamVideo stream={stream} />
        ) : (
          <Video aria-hidden size={32} strokeWidth={1.5} />
        )}
      </div>
      <div className="account-actions">
        <button type="button" className="btn-ghost" aria-pressed={isRunning} onClick={toggle}>
          {isRunning ? "Остановить проверку" : "Проверить видео"}
        </button>
        <ErrorText>{error}</ErrorText>
      </div>
    </SettingsCard>
  );
}
