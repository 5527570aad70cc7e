import type { GuildInvite } from "../../core/records";

/** The page that opens it leads into the guild. */
export function buildGuildInviteLink(code: string | null | undefined): string {
  return code ? `${window.location.origin}/invite/${code}` : "";
}

/** Whether the link still opens. An end outdoes a limit. */
export function inviteStatusOf(
  { expiresAt, usedCount, maxUses }: GuildInvite,
  now = Date.now(),
): { label: string; isOpen: boolean } {
  if (expiresAt && now >= Date.parse(expiresAt)) return { label: "Истекло", isOpen: false };
  const limit = Number(maxUses) || 0;
  if (limit > 0 && (Number(usedCount) || 0) >= limit) {
    return { label: "Лимит использований", isOpen: false };
  }
  return { label: "Активно", isOpen: true };
}
