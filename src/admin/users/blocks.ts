/*
 * Builds the order that blocks a user, and tells from a user's record whether a block holds and
 * how to word it. The flag and the end date are weighed together: either is enough for a block,
 * but a date counts only while it lies after now.
 */
import type { BlockOrder } from "../../core/api/administration";
import { formatExactTime } from "../../core/dates";
import type { AdminUser } from "../../core/records";

export type BlockDuration = (typeof BLOCK_DURATIONS)[number]["key"];

/** A number counts hours. */
export const BLOCK_DURATIONS = [
  { key: "1", label: "1 час" },
  { key: "6", label: "6 часов" },
  { key: "24", label: "1 день" },
  { key: "72", label: "3 дня" },
  { key: "168", label: "7 дней" },
  { key: "720", label: "30 дней" },
  { key: "8760", label: "1 год" },
  { key: "permanent", label: "Навсегда" },
] as const;
export const USUAL_DURATION: BlockDuration = "24";

type Blocked = Pick<AdminUser, "isBlocked" | "blockedUntil" | "blockedReason">;

/** The end of a block that still lasts; null for one for ever, and without one. */
function blockEnd({ blockedUntil }: Blocked, now: number): Date | null {
  const end = blockedUntil ? new Date(blockedUntil) : null;
  // A date that can't be parsed gives NaN, which is never greater than now, so it counts as no
  // end.
  return end && end.getTime() > now ? end : null;
}

export function isBlocked(user: Blocked, now = Date.now()): boolean {
  return user.isBlocked || blockEnd(user, now) !== null;
}

/** Null while the user is not blocked. */
export function describeBlock(user: Blocked, now = Date.now()): string | null {
  if (!isBlocked(user, now)) return null;
  const end = blockEnd(user, now);
  // With the flag set and an end already past, blockEnd is null and the text says for ever.
  const until = end ? `до ${formatExactTime(end)}` : "навсегда";
  const reason = user.blockedReason ? ` · Причина: ${user.blockedReason}` : "";
  return `Заблокирован ${until}${reason}`;
}

export function blockOrder(duration: BlockDuration, reason: string): BlockOrder {
  const given = { blocked: true, reason: reason.trim() || null } as const;
  // "24" becomes durationHours: 24; "permanent" has no number and goes as a flag without hours.
  return duration === "permanent"
    ? { ...given, permanent: true }
    : { ...given, durationHours: Number(duration) };
}
