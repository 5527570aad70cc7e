/*
 * Derives from the picker's state the line of text above the grid and whether confirm is enabled.
 * Both depend on the stored tab: cameras are judged here, while windows and screens are passed on
 * in a reduced form. Nothing is written, so both can serve as selectors on the store.
 */
import { getScreenShareDialogStatus } from "../screenSources";
import type { ScreenShareDialogStatus } from "../screenSources";
import type { ScreenPickerState } from "./pickerState";
import { surfaceOf } from "./sourceList";

/** What the user has to do, or what went wrong. */
export function screenShareDialogStatus(picker: ScreenPickerState): ScreenShareDialogStatus {
  const { settings, screenShareStartPending: isStarting, screenShareStartError } = picker;
  const tab = settings.screenShareSurface;
  if (tab === "device") return cameraStatus(picker);
  // hasSources is about the current tab: with one screen listed and the window tab open, it is
  // false.
  return getScreenShareDialogStatus({
    isStarting,
    startError: screenShareStartError,
    loadState: picker.screenShareSourceLoadState,
    loadError: picker.screenShareSourceLoadError,
    hasSources: picker.screenShareSources.some((source) => surfaceOf(source) === tab),
  });
}

/**
 * The order ranks the messages: a start under way hides an old error, and an error hides loading
 * and the count of cameras.
 */
function cameraStatus(picker: ScreenPickerState): ScreenShareDialogStatus {
  if (picker.screenShareStartPending) {
    const text = "Включаем камеру. Подтвердите доступ, если браузер его запросит.";
    return { tone: "info", text };
  }
  if (picker.screenShareStartError) return { tone: "error", text: picker.screenShareStartError };
  if (picker.videoSourceDevicesLoading) {
    return { tone: "info", text: "Загружаем доступные камеры." };
  }
  return picker.videoSourceDevices.length > 0
    ? { tone: "ok", text: "Выберите камеру и нажмите «Включить видео»." }
    : { tone: "warn", text: "Камеры не найдены. Подключите устройство и повторите попытку." };
}

/**
 * A camera has to be listed before it can be started. For windows and screens only loading blocks:
 * after an error or an empty list the system's window can still choose.
 */
export function canConfirmScreenShare(picker: ScreenPickerState): boolean {
  if (picker.screenShareStartPending) return false;
  return picker.settings.screenShareSurface === "device"
    ? picker.videoSourceDevices.length > 0
    : picker.screenShareSourceLoadState !== "loading";
}
