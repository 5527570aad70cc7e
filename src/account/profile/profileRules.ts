import type { ProfileChanges } from "../../core/api/account";
import { clampTextLength, USERNAME_MAX_LENGTH } from "../../core/api/textLimits";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import type { AuthUser, Path } from "../../core/records";
import { isGifFile } from "../../ui/isGifFile";

interface Pictures {
  avatar?: File | null;
  cover?: File | null;
}

/** Why the pictures can't be taken, or null. A right to moving ones may have ended since they were picked. */
export function findPictureFault(
  { avatar, cover }: Pictures,
  user: AuthUser | null,
): string | null {
  if (isGifFile(avatar) && !canUseGifProfileAvatar(user)) {
    return "GIF-аватар доступен только с подпиской Premium или PRO.";
  }
  return isGifFile(cover)
    ? "GIF-обложка профиля не поддерживается. Используйте PNG или JPG."
    : null;
}

function canUseGifProfileAvatar(user: AuthUser | null): boolean {
  return Boolean(user?.subscriptionPremium || user?.subscriptionPro);
}

/** What to send of the typed texts; null for nothing. An emptied field changes nothing. */
export function findProfileChanges(
  typed: { username: string; email: string },
  user: AuthUser,
): ProfileChanges | null {
  const username = clampTextLength(typed.username, USERNAME_MAX_LENGTH).trim();
  const email = typed.email.trim();
  const changes: ProfileChanges = {
    ...(username && username !== user.username && { username }),
    ...(email && email !== user.email && { email }),
  };
  return Object.keys(changes).length > 0 ? changes : null;
}

/** Of a picture just saved: browsers keep the last one of the same name. */
export function freshAddress(path: Path | null | undefined): string {
  return path ? `${resolveMediaUrl(path)}?v=${Date.now()}` : "";
}

/** Lets the browser forget a picked file that is shown no longer. */
export function releasePicked(address: string): void {
  if (address.startsWith("blob:")) URL.revokeObjectURL(address);
}
