import type { BlockOrder } from "../../core/api/administration";
import type { AdminUser } from "../../core/records";

export type BlockDuration = (typeof BLOCK_DURATIONS)[number][0];

/** A number counts hours. */
export const BLOCK_DURATIONS = [
  ["1", "1 час"],
  ["6", "6 часов"],
  ["24", "1 день"],
  ["72", "3 дня"],
  ["168", "7 дней"],
  ["720", "30 дней"],
  ["8760", "1 год"],
  ["permanent", "Навсегда"],
] as const;
export const USUAL_DURATION: BlockDuration = "24";

type Blocked = Pick<AdminUser, "isBlocked" | "blockedUntil" | "blockedReason">;

/** The end of a block that still lasts; null for one for ever, and without one. */
function blockEnd({ blockedUntil }: Blocked, now: number): Date | null {
  const end = blockedUntil ? new Date(blockedUntil) : null;
  return end && end.getTime() > now ? end : null;
}

export function isBlocked(user: Blocked, now = Date.now()): boolean {
  return user.isBlocked || blockEnd(user, now) !== null;
}

/** Null while the user is not blocked. */
export function describeBlock(user: Blocked, now = Date.now()): string | null {
  if (!isBlocked(user, now)) return null;
  const end = blockEnd(user, now);
  const until = end ? `до ${end.toLocaleString("ru-RU")}` : "навсегда";
  const reason = user.blockedReason ? ` · Причина: ${user.blockedReason}` : "";
  return `Заблокирован ${until}${reason}`;
}

export function blockOrder(duration: BlockDuration, reason: string): BlockOrder {
  const given = { blocked: true, reason: reason.trim() || null } as const;
  return duration === "permanent"
    ? { ...given, permanent: true }
    : { ...given, durationHours: Number(duration) };
}
