import { formatDate, formatExactTime } from "../dates";
import type { UserStatus, UserSummary } from "../records";

const DAY_MS = 86_400_000;

/** When a user was last online, as exactly as this user's privacy setting allows. */
export function formatLastSeenLabel(
  lastSeenAt: string | null | undefined,
  visibility: string | null | undefined = "datetime",
): string {
  const time = lastSeenAt ? new Date(lastSeenAt) : null;
  if (!time || Number.isNaN(time.getTime())) {
    return "Недавно";
  }
  switch (visibility || "datetime") {
    case "date":
      return formatDate(time);
    case "datetime":
      return formatExactTime(time);
    default:
      // Settings that this client doesn't know yet are treated as "hidden".
      return roughly((Date.now() - time.getTime()) / DAY_MS);
  }
}

function roughly(days: number): string {
  if (days < 7) return "Недавно";
  if (days < 30) return "Не заходил более 7 дней";
  if (days < 365) return "Не заходил более месяца";
  return "Не заходил более года";
}

type Seen = Pick<UserSummary, "lastSeenAt" | "lastSeenVisibility">;

/** For a card about somebody: without a time he was never here, unless he hides it. */
export function describeLastSeen({ lastSeenAt, lastSeenVisibility }: Seen): string {
  const isKnown = !Number.isNaN(Date.parse(lastSeenAt ?? "")) || lastSeenVisibility === "hidden";
  return isKnown ? formatLastSeenLabel(lastSeenAt, lastSeenVisibility) : "Неизвестно";
}

/** Null for users who are here now. */
export function getUserLastSeenLabel(
  user: Pick<UserSummary, "status" | "lastSeenAt" | "lastSeenVisibility"> | null | undefined,
  effectiveStatus?: UserStatus | null,
): string | null {
  const status = effectiveStatus || user?.status;
  if (!user || (status && status !== "offline")) {
    return null;
  }
  return formatLastSeenLabel(user.lastSeenAt, user.lastSeenVisibility);
}
