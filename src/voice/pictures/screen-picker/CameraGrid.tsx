/*
 * Draws the camera tab of the picker as a grid of cards. While it is mounted the picker follows
 * the plugged-in devices and refills the list this reads. A press on a card stores that camera's
 * id as a setting, and the card is marked once the setting has come back through the picker's
 * state.
 */
import { useEffect } from "react";
import { useSlice } from "../../../core/useSlice";
import { getVideoDeviceLabel } from "./cameraList";
import { PickerCard } from "./PickerCard";
import type { ScreenPicker } from "./screenPicker";

export function CameraGrid({ picker }: { picker: ScreenPicker }) {
  const { cameras, isLoading, chosenId } = useSlice(picker.state, (now) => ({
    cameras: now.videoSourceDevices,
    isLoading: now.videoSourceDevicesLoading,
    chosenId: now.settings.videoInputId,
  }));
  // The effect returns what followCameras returns, so unmounting removes the devicechange
  // listener.
  useEffect(() => picker.followCameras(), [picker]);

  if (isLoading) {
    return (
      <p className="screen-share-empty screen-share-empty-loading">Загружаем доступные камеры...</p>
    );
  }
  if (cameras.length === 0) {
    return <p className="screen-share-empty">Камеры не найдены.</p>;
  }
  // Cameras without an id are keyed by position, such as camera-0, to keep their keys apart.
  return (
    <div className="screen-share-source-grid">
      {cameras.map((camera, index) => (
        <PickerCard
          key={camera.deviceId || `camera-${index}`}
          picker={picker}
          isChosen={camera.deviceId === chosenId}
          onChoose={() => picker.selectCamera(camera)}
          preview={<span className="screen-share-source-preview-fallback">CAM</span>}
          name={getVideoDeviceLabel(camera, index)}
          note={camera.deviceId === chosenId ? "Выбрана камера" : "Камера для видео"}
        />
      ))}
    </div>
  );
}
