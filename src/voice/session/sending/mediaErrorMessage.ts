export type MediaKind = "mic" | "camera" | "screen";

type Messages = Record<MediaKind, string>;

const DENIED: Messages = {
  mic: "Доступ к микрофону запрещен. Разрешите доступ в браузере.",
  camera: "Доступ к камере запрещен. Разрешите доступ в браузере.",
  screen: "Доступ к демонстрации экрана отклонен.",
};
const NOT_FOUND: Messages = {
  mic: "Микрофон не найден.",
  camera: "Камера не найдена.",
  screen: "Нет доступных источников для демонстрации экрана.",
};
const BUSY = "Устройство занято другим приложением.";

/** By the name of the platform's error; engines differ in the names. */
const MESSAGES = new Map<string, Messages | string>([
  ["NotAllowedError", DENIED],
  ["SecurityError", DENIED],
  ["NotFoundError", NOT_FOUND],
  ["DevicesNotFoundError", NOT_FOUND],
  ["NotReadableError", BUSY],
  ["TrackStartError", BUSY],
  ["OverconstrainedError", "Выбранное устройство недоступно."],
  ["AbortError", "Запрос устройства был прерван."],
  ["NotSupportedError", "Функция не поддерживается браузером."],
]);

/** Why a microphone, camera or screen could not be captured, in words for the user. */
export function describeMediaError(
  error: unknown,
  fallback: string,
  kind: MediaKind = "mic",
): string {
  const message = MESSAGES.get(mediaErrorName(error)) ?? fallback;
  return typeof message === "string" ? message : (message[kind] ?? message.mic);
}

/** Whether a capture failed because the chosen device is not there any more. */
export function isChosenDeviceGone(error: unknown): boolean {
  return ["OverconstrainedError", "NotFoundError", "DevicesNotFoundError"].includes(
    mediaErrorName(error),
  );
}

/** Whether a capture failed because the user, or his system, has said no. */
export function isRefusal(error: unknown): boolean {
  return ["NotAllowedError", "SecurityError"].includes(mediaErrorName(error));
}

/** Whether a capture failed because something else holds the device, be it this page. */
export function isDeviceBusy(error: unknown): boolean {
  return ["NotReadableError", "TrackStartError"].includes(mediaErrorName(error));
}

export function mediaErrorName(error: unknown): string {
  const name = (error as { name?: unknown } | null | undefined)?.name;
  return typeof name === "string" ? name : "";
}
