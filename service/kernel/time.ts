import type { Time } from "../../src/core/records";
import type { Service } from "./service";

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;
/** From UTC, the whole year: days and months are those of Moscow. */
export const MOSCOW_MS = 3 * HOUR_MS;

/** The time as the records carry it. */
export function isoTime(at: number): Time {
  return new Date(at).toISOString();
}

export function isoNow(service: Service): Time {
  return isoTime(service.now());
}

export function inMinutes(service: Service, minutes: number): Time {
  return isoTime(service.now() + minutes * MINUTE_MS);
}

/** Whether an end has been reached; what has no end never gets there. */
export function isOver(service: Service, end: Time | null | undefined): boolean {
  return end != null && Date.parse(end) <= service.now();
}
