import type { Time } from "../core/records";

/** Day and hour to the second; what has no end lasts for ever. */
export function formatDateTime(time: Time | null | undefined): string {
  const date = new Date(time || Number.NaN);
  return Number.isNaN(date.getTime()) ? "Навсегда" : date.toLocaleString("ru-RU");
}
