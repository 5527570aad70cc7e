import { describeMediaError } from "../../session/sending/mediaErrorMessage";
import { isDeviceGone } from "../../settings/audioDevices";
import { saveVoiceSetting } from "../../settings/voiceSettings";
import type { PickerStore } from "./pickerState";

export interface CameraList {
  /** Keeps the list up to date while it is seen; the result ends that. */
  readonly followCameras: () => () => void;
  readonly selectCamera: (camera: MediaDeviceInfo) => void;
}

export function cameraList({ getState: now, setState: set }: PickerStore): CameraList {
  async function refreshVideoSourceDevices(): Promise<void> {
    // Cards that are there already stay under the keyboard while they are read again.
    const isFirst = now().videoSourceDevices.length === 0;
    set({ videoSourceDevicesLoading: isFirst, screenShareStartError: "" });
    try {
      const devices = await navigator.mediaDevices.enumerateDevices();
      const cameras = devices.filter(({ kind }) => kind === "videoinput");
      const chosenId = now().settings.videoInputId;
      // Until the user has let the page see a camera, it has no id.
      const firstId = cameras[0]?.deviceId;
      if (firstId && (!chosenId || isDeviceGone(chosenId, "videoinput", devices))) {
        saveVoiceSetting("voiceVideoInputId", firstId);
      }
      set({ videoSourceDevices: cameras });
    } catch (error) {
      set({
        videoSourceDevices: [],
        screenShareStartError: describeMediaError(error, "Не удалось загрузить камеры.", "camera"),
      });
    } finally {
      set({ videoSourceDevicesLoading: false });
    }
  }

  return {
    followCameras() {
      // Missing on a page without a secure address.
      const { mediaDevices }: { mediaDevices?: MediaDevices } = navigator;
      if (!mediaDevices) {
        set({ videoSourceDevices: [] });
        return () => {};
      }
      const refresh = (): void => void refreshVideoSourceDevices();
      refresh();
      mediaDevices.addEventListener("devicechange", refresh);
      return () => mediaDevices.removeEventListener("devicechange", refresh);
    },
    selectCamera({ deviceId }) {
      set({ screenShareStartError: "" });
      saveVoiceSetting("voiceVideoInputId", deviceId);
    },
  };
}

export function getVideoDeviceLabel({ label }: MediaDeviceInfo, index: number): string {
  return label.trim() || `Камера ${index + 1}`;
}
