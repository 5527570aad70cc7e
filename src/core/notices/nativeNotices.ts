import { desktopShell } from "../desktopShell";
import type { Path } from "../records";
import { createDefaultAvatar, resolveNotificationIcon } from "./noticeIcon";

const DESKTOP_SOUND_COOLDOWN_MS = 8000;
const STAMP_LIFE_MS = 300_000;
const LOGO = "/logo.png";

/** When a notice of each key was last allowed to sound. */
const soundStamps = new Map<string, number>();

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
    // The caller has another way to be heard.
    return false;
  }
}

async function iconOf({ icon, fallbackName }: NativeNotice): Promise<string | null> {
  if (!icon && fallbackName) return createDefaultAvatar(fallbackName);
  return resolveNotificationIcon(icon || LOGO);
}

/** Whether the key may sound now; a yes starts its cooldown. */
export function shouldPlayDesktopSound(
  key: string,
  cooldownMs: number = DESKTOP_SOUND_COOLDOWN_MS,
): boolean {
  const name = key.trim();
  if (!name) return true;
  const now = Date.now();
  if (now - (soundStamps.get(name) ?? -Infinity) < cooldownMs) return false;
  soundStamps.set(name, now);
  for (const [other, at] of soundStamps) {
    if (now - at > STAMP_LIFE_MS) soundStamps.delete(other);
  }
  return true;
}

/** For the next user every notice sounds again. */
export function forgetSounds(): void {
  soundStamps.clear();
}

/** Opens what a clicked native notice is about, until the result is called. */
export function followNoticeClicks(): () => void {
  const end = desktopShell()?.onNotificationClick?.((click) => open(click?.clickPath));
  return () => end?.();
}

function open(path: unknown): void {
  if (typeof path !== "string" || !path) return;
  if (/^https?:\/\//i.test(path)) {
    window.open(path, "_blank", "noopener");
    return;
  }
  // The centre lives above the router, which follows the browser's history.
  window.history.pushState(null, "", path);
  window.dispatchEvent(new PopStateEvent("popstate"));
}
