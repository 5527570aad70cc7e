/*
 * Derives an invitation's label and openness from its record and a given time.
 */
import type { GuildInvite } from "../../core/records";

/** Whether the link still opens. An end outdoes a limit. */
export function inviteStatusOf(
  { expiresAt, usedCount, maxUses }: GuildInvite,
  now = Date.now(),
): { label: string; isOpen: boolean } {
  // An unreadable date parses to NaN, and no comparison with NaN holds, so it never counts as
  // expired.
  if (expiresAt && now >= Date.parse(expiresAt)) return { label: "Истекло", isOpen: false };
  const limit = Number(maxUses) || 0;
  if (limit > 0 && (Number(usedCount) || 0) >= limit) {
    return { label: "Лимит использований", isOpen: false };
  }
  return { label: "Активно", isOpen: true };
}
