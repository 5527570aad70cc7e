import { desktopShell } from "../desktopShell";
import type { Gateway } from "../gateway/listenTo";
import type { Path } from "../records";
import type { SessionSource } from "../session/whileSignedIn";
import { notifyDesktop, shouldPlayDesktopSound } from "./nativeNotices";
import type { NativeNotice } from "./nativeNotices";
import type { NewNotification } from "./notification";
import type { NoticesStore } from "./noticesStore";

/** What the code that raises notices works with. */
export interface NoticeDependencies {
  notices: NoticesStore;
  session: SessionSource;
  gateway: Gateway;
  /** Whether the user is looking at the client. */
  isAppActive: () => boolean;
}

/** In do-not-disturb there are entries and counters, but no toasts, native notices or sounds. */
export function isDoNotDisturb({ session }: NoticeDependencies): boolean {
  return session.getState().user?.status === "dnd";
}

/** The native notice of an entry. */
export interface Announcement {
  title: string;
  body: string;
  icon?: Path | null;
  fallbackName?: string;
  clickPath: string;
  /** Called in a browser, where there are no native notices. */
  playFallbackSound: () => void;
}

/** Adds an entry and, unless it is silent or the user is in do-not-disturb, a toast and a native notice. */
export function raiseNotice(
  dependencies: NoticeDependencies,
  entry: NewNotification,
  { playFallbackSound, ...notice }: Announcement,
  { silent = false }: { silent?: boolean } = {},
): void {
  const loud = !silent && !isDoNotDisturb(dependencies);
  dependencies.notices.getState().addNotification(entry, { showToast: loud });
  if (loud) {
    const tag = entry.collapseKey;
    void announce({ ...notice, tag, sound: shouldPlayDesktopSound(tag) }, playFallbackSound);
  }
}

/** Shows a native notice, or plays a sound in a browser. */
export async function announce(notice: NativeNotice, playFallbackSound: () => void): Promise<void> {
  const shown = await notifyDesktop(notice);
  if (!shown && !desktopShell()?.isDesktop) playFallbackSound();
}
