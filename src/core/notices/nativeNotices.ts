import { inTime, isWithin } from "../clock";
import { desktopShell } from "../desktopShell";
import type { Path } from "../records";
import { uniqueId } from "../uniqueId";
import { createDefaultAvatar, resolveNotificationIcon } from "./noticeIcon";

const DESKTOP_SOUND_COOLDOWN_MS = 8000;
const SOUND_MEMORY_MS = 300_000;
/** A picture may have 10 MB, and the notice brings the only sound there is. */
const PICTURE_MS = 1500;
const LOGO = "/logo.png";

/** By key, when a notice last made a sound. */
const soundedAt = new Map<string, number>();

export interface NativeNotice {
  title: string;
  body: string;
  icon?: Path | null;
  /** Its initial is drawn when there is no icon. */
  fallbackName?: string;
  tag: string;
  sound?: boolean;
  /** Opened by a click; may be empty. */
  clickPath?: string;
}

/** True when the desktop shell shows the notice; never fails. */
export async function notifyDesktop(notice: NativeNotice): Promise<boolean> {
  const shell = desktopShell();
  if (typeof shell?.showNotification !== "function") return false;
  const { title, body, tag, sound = true, clickPath = "" } = notice;
  try {
    const icon = await iconOf(notice);
    await shell.showNotification({ title: title || "Velmora", body, icon, tag, sound, clickPath });
    return true;
  } catch {
    // The caller plays a sound instead.
    return false;
  }
}

async function iconOf({ icon, fallbackName }: NativeNotice): Promise<string | null> {
  if (!icon && fallbackName) return createDefaultAvatar(fallbackName);
  return inTime(resolveNotificationIcon(icon || LOGO), PICTURE_MS, null);
}

/** Whether a notice of this key may make a sound now. If so, the next one has to wait. */
export function shouldPlayDesktopSound(
  key: string,
  cooldownMs: number = DESKTOP_SOUND_COOLDOWN_MS,
): boolean {
  const name = key.trim();
  if (!name) return true;
  const now = Date.now();
  if (isWithin(cooldownMs, soundedAt.get(name) ?? -Infinity, now)) return false;
  soundedAt.set(name, now);
  for (const [other, at] of soundedAt) {
    if (!isWithin(SOUND_MEMORY_MS, at, now)) soundedAt.delete(other);
  }
  return true;
}

/** For sign-out: the notices of the next user have not made a sound yet. */
export function forgetSounds(): void {
  soundedAt.clear();
}

/** Opens what a clicked native notice is about, until the result is called. */
export function followNoticeClicks(): () => void {
  const end = desktopShell()?.onNotificationClick?.((click) => openNotice(click?.clickPath));
  return () => end?.();
}

export function openNotice(path: unknown): void {
  if (typeof path !== "string" || !path) return;
  if (/^https?:\/\//i.test(path)) {
    window.open(path, "_blank", "noopener");
    return;
  }
  // This runs outside the router and can't call it. The router follows the browser's history, and by the key
  // a page that is open already sees that it is led somewhere.
  window.history.pushState({ key: uniqueId(), idx: null }, "", path);
  window.dispatchEvent(new PopStateEvent("popstate"));
}
