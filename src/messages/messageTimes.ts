const DATE_TIME = new Intl.DateTimeFormat("ru-RU", {
  day: "2-digit",
  month: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});
const TIME = new Intl.DateTimeFormat("ru-RU", { hour: "2-digit", minute: "2-digit" });

const FULL_DATE = new Intl.DateTimeFormat("ru-RU", { dateStyle: "long", timeStyle: "short" });

type MessageTime = string | number | null | undefined;

/** When a message was written: 05.03, 14:07. */
export function formatDateTime(value: MessageTime): string {
  return format(DATE_TIME, value);
}

/** The same within a day: 14:07. */
export function formatMessageTime(value: MessageTime): string {
  return format(TIME, value);
}

/** With the day and the year, for whoever asks: 5 марта 2024 г. в 14:07. */
export function formatFullDate(value: MessageTime): string {
  return format(FULL_DATE, value);
}

function format(formatter: Intl.DateTimeFormat, value: MessageTime): string {
  const time = value ? new Date(value) : null;
  return time && !Number.isNaN(time.getTime()) ? formatter.format(time) : "";
}
