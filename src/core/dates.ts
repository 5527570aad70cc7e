import type { Time } from "./records";

/** Dates as they are written here, whatever language the browser has. What is missing or no date is "". */
type Moment = Time | number | Date | null | undefined;

const DAY = { day: "2-digit", month: "2-digit" } as const;
const MINUTE = { hour: "2-digit", minute: "2-digit" } as const;

/** 05.03.2024 */
export const formatDate = written({ ...DAY, year: "numeric" });
/** 05.03.2024, 14:07 */
export const formatDateTime = written({ ...DAY, year: "numeric", ...MINUTE });
/** 05.03.2024, 14:07:09 */
export const formatExactTime = written({
  ...DAY,
  year: "numeric",
  ...MINUTE,
  second: "2-digit",
});
/** 05.03, 14:07: among many of its kind. */
export const formatShortDateTime = written({ ...DAY, ...MINUTE });
/** 14:07: within a day. */
export const formatTime = written(MINUTE);
/** 5 марта 2024 г. в 14:07: for whoever asks. */
export const formatFullDate = written({ dateStyle: "long", timeStyle: "short" });

function written(parts: Intl.DateTimeFormatOptions): (moment: Moment) => string {
  const format = new Intl.DateTimeFormat("ru-RU", parts);
  return (moment) => {
    const date = new Date(moment || Number.NaN);
    return Number.isNaN(date.getTime()) ? "" : format.format(date);
  };
}
