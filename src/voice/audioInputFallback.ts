import { isChosenDeviceGone } from "./mediaErrorMessage";

export const LOST_AUDIO_INPUT_WARNING =
  "Выбранный микрофон недоступен. Используется системное устройство.";

/**
 * After a capture: gives up a chosen microphone that is gone, so that later captures do not look for
 * it. A refusal of another kind says nothing about the device, and the choice stays.
 */
export function applyVoiceAudioInputFallback({
  usedFallback,
  fallbackError,
  shouldResetDevice = isChosenDeviceGone,
  resetSelectedInput,
  setWarning,
  clearWarning,
}: {
  usedFallback: boolean;
  fallbackError: unknown;
  shouldResetDevice?: (error: unknown) => boolean;
  resetSelectedInput: () => void;
  setWarning: () => void;
  clearWarning: () => void;
}): boolean {
  const isGone = usedFallback && Boolean(fallbackError) && shouldResetDevice(fallbackError);
  if (isGone) {
    resetSelectedInput();
    setWarning();
  } else {
    clearWarning();
  }
  return isGone;
}
