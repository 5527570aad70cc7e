/*
 * Turns the facts about the noise suppression into a title and a description for the user. The
 * checks go from the outside in: whether the full mode was asked for, whether a call runs, whether
 * the mode is in full effect. What is left counts as degraded and is looked up by its reason, with
 * a general text for unknown ones.
 */
import type { DegradedReason } from "./noiseSuppressionPlan";

/** What the user is told of the full noise suppression. */
interface SonveilStatus {
  title: string;
  description: string;
}

const UNAVAILABLE = "Недоступен";
const SIMPLIFIED = "Упрощенный режим";

/**
 * A map finds only its own entries, where a plain object would also answer to inherited names such
 * as "constructor". The satisfies clause makes the compiler demand a text for each DegradedReason.
 */
const DEGRADED_REASONS = new Map<string, [title: string, description: string]>(
  Object.entries({
    "audioworklet-unavailable": [
      SIMPLIFIED,
      "AudioWorklet недоступен, поэтому используется упрощенное шумоподавление.",
    ],
    "audio-context-unavailable": [
      UNAVAILABLE,
      "AudioContext недоступен, поэтому полный Sonveil сейчас не может быть запущен.",
    ],
    "browser-fallback": [
      SIMPLIFIED,
      "Полный Sonveil недоступен, используется браузерное шумоподавление.",
    ],
    "rnnoise-unavailable": [
      SIMPLIFIED,
      "RNNoise не запустился, поэтому включен упрощенный режим подавления шума.",
    ],
    "local-processing-only": [
      SIMPLIFIED,
      "Используется локальная обработка без полного профиля Sonveil.",
    ],
    "engine-unavailable": [
      UNAVAILABLE,
      "Движок Sonveil недоступен на этом устройстве или в текущем окружении.",
    ],
    "sonveil-rollout-disabled": [
      UNAVAILABLE,
      "Sonveil временно отключен в текущем rollout, поэтому используется базовое шумоподавление.",
    ],
    "capture-track-missing": [
      UNAVAILABLE,
      "Не удалось получить аудиодорожку микрофона для полного режима Sonveil.",
    ],
  } satisfies Record<DegradedReason, [string, string]>),
);

/** Null when the full mode was not asked for. */
export function getSonveilStatusModel({
  requestedMode,
  effectiveMode,
  degraded = false,
  degradedReason,
  active = false,
}: {
  requestedMode?: string | null;
  effectiveMode?: string | null;
  degraded?: boolean;
  degradedReason?: string | null;
  /** A call is running. */
  active?: boolean;
}): SonveilStatus | null {
  if (requestedMode !== "sonveil") {
    return null;
  }
  // Comes before the look at the degradation, so that without a call no reason is shown.
  if (!active) {
    return {
      title: "Ожидает запуск",
      description: "Реальный статус Sonveil появится во время активной голосовой сессии.",
    };
  }
  if (!degraded && effectiveMode === "sonveil") {
    return { title: "Активен", description: "Используется полный режим Sonveil." };
  }
  // Also reached without degraded: an effectiveMode of "basic" and no reason looks up "", finds
  // nothing and gets the simplified title.
  const [title, description] = DEGRADED_REASONS.get(degradedReason ?? "") ?? [
    SIMPLIFIED,
    "Sonveil работает в деградированном режиме.",
  ];
  return { title, description };
}
