import type { UserStatus } from "../records";

/** What the user can choose to show, in menu order. */
export const STATUS_OPTIONS: readonly { key: UserStatus; label: string }[] = [
  { key: "online", label: "Онлайн" },
  { key: "idle", label: "Нет на месте" },
  { key: "dnd", label: "Не беспокоить" },
  { key: "offline", label: "Оффлайн" },
];

const OFFLINE = { key: "offline", label: "Оффлайн" } as const;

/** In a call the user counts as online, even when the service has set "idle" because the mouse rests. */
export function displayedStatus(status: string | null | undefined, isInCall: boolean) {
  const shown = isInCall && status === "idle" ? "online" : status;
  return STATUS_OPTIONS.find(({ key }) => key === shown) ?? OFFLINE;
}
