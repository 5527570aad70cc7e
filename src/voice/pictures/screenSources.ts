/*
 * Compares two lists of shareable sources and words the status line of the picker that shows them.
 * Both exported functions work from their arguments alone and keep no state, so the caller holds
 * the list, its loading state and the errors, and passes them in each time.
 */
import type { DisplaySource } from "../../core/desktopShell";

/** Whether a reloaded list offers the same again; a window's fresh thumbnail does not count. */
export function isSameScreenSourceList(
  previous: readonly DisplaySource[] | null | undefined,
  next: readonly DisplaySource[] | null | undefined,
): boolean {
  // A missing list equals nothing, not even another missing one, while two empty lists are the
  // same. The length check comes before the comparison by position, so `next[index]` exists for
  // each index.
  return (
    Array.isArray(previous) &&
    Array.isArray(next) &&
    previous.length === next.length &&
    previous.every((source: DisplaySource, index) => isSameSource(source, next[index]!))
  );
}

function isSameSource(left: DisplaySource, right: DisplaySource): boolean {
  // A size that is missing, null or 0 counts as the same. Type and name are compared strictly, so
  // a missing name differs from an empty one.
  return (
    left.id === right.id &&
    left.type === right.type &&
    left.name === right.name &&
    Number(left.width ?? 0) === Number(right.width ?? 0) &&
    Number(left.height ?? 0) === Number(right.height ?? 0)
  );
}

/** Where the list of sources stands; with "system-picker" the platform's own window chooses. */
export type ScreenSourcesState = "idle" | "loading" | "ready" | "empty" | "error" | "system-picker";

export interface ScreenShareDialogStatus {
  tone: "info" | "ok" | "warn" | "error";
  text: string;
}

/**
 * A fact left out counts as false, empty or "idle".
 */
interface DialogFacts {
  isStarting?: boolean;
  loadState?: ScreenSourcesState;
  /**
   * Read just in the "error" state.
   */
  loadError?: string;
  startError?: string;
  hasSources?: boolean;
}

/** The line below the picker's sources. */
export function getScreenShareDialogStatus({
  isStarting = false,
  loadState = "idle",
  loadError = "",
  startError = "",
  hasSources = false,
}: DialogFacts): ScreenShareDialogStatus {
  // Comes first, so a new attempt hides the error of the one before, even if the caller has not
  // cleared it yet.
  if (isStarting) {
    return {
      tone: "info",
      text: "Запускаем демонстрацию. Подтвердите выбор источника в системном окне, если оно открылось.",
    };
  }
  // Goes before the state of the list: the message stays while sources reload, until the caller
  // passes an empty one.
  if (startError) {
    return { tone: "error", text: startError };
  }
  switch (loadState) {
    case "loading":
      return { tone: "info", text: "Загружаем доступные источники для демонстрации." };
    case "error":
      // An empty `loadError` falls back to the general text, so the line is not left blank.
      return {
        tone: "error",
        text: loadError || "Не удалось получить список источников демонстрации.",
      };
    case "empty":
      return {
        tone: "warn",
        text: "Источники не найдены. Закройте лишние окна или выберите весь экран.",
      };
    case "system-picker":
      return {
        tone: "info",
        text: "Источники выбираются в системном окне браузера после нажатия «Начать».",
      };
    // Both "idle" and "ready" end up here, and `hasSources` alone decides between them: "ready"
    // without sources still asks the user to prepare one.
    default:
      return hasSources
        ? { tone: "ok", text: "Выберите окно или экран и нажмите «Начать»." }
        : { tone: "info", text: "Подготовьте источник демонстрации и нажмите «Начать»." };
  }
}
