import { uniqueId } from "../uniqueId";
import type { NewNotification, NotificationItem, NotificationToast } from "./notification";

const NOTIFICATION_LIMIT = 50;
const TOAST_LIMIT = 4;
export const TOAST_DURATION_MS = 5200;
const COUNT_LIMIT = 99;

/** Adds an event at the top, merged with the earlier entry of the same key if there is one. */
export function mergeNotification(
  list: readonly NotificationItem[],
  event: NewNotification,
): [NotificationItem, ...NotificationItem[]] {
  const id = uniqueId();
  const collapseKey = event.collapseKey.trim() || id;
  const createdAt = event.createdAt || new Date().toISOString();
  const earlier = list.find((entry) => entry.collapseKey === collapseKey);
  const merged = {
    ...event,
    id: earlier?.id ?? id,
    read: event.read ?? false,
    createdAt,
    updatedAt: createdAt,
    collapseKey,
    count: Math.min((earlier?.count ?? 0) + 1, COUNT_LIMIT),
    data: { ...earlier?.data, ...event.data },
  } as NotificationItem;
  const others = list.filter((entry) => entry !== earlier);
  return [merged, ...others.slice(0, NOTIFICATION_LIMIT - 1)];
}

/** Shows an entry as the first toast. When it is on screen already, its time starts anew. */
export function raiseToast(
  toasts: readonly NotificationToast[],
  entry: NotificationItem,
): NotificationToast[] {
  const earlier = toasts.find((toast) => toast.collapseKey === entry.collapseKey);
  const toast: NotificationToast = {
    ...entry,
    toastId: earlier?.toastId ?? uniqueId(),
    shownAt: Date.now(),
  };
  return [toast, ...toasts.filter((other) => other !== earlier)].slice(0, TOAST_LIMIT);
}

/** Returns the same list when nothing changes, so that no view is drawn again. */
export function markEntriesRead(
  list: readonly NotificationItem[],
  matches: (entry: NotificationItem) => boolean,
): readonly NotificationItem[] {
  if (!list.some((entry) => !entry.read && matches(entry))) return list;
  return list.map((entry) => (matches(entry) ? { ...entry, read: true } : entry));
}
