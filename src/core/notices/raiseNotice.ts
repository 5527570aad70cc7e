import { desktopShell } from "../desktopShell";
import type { Gateway } from "../gateway/listenTo";
import type { Path } from "../records";
import type { SessionSource } from "../session/whileSignedIn";
import { notifyDesktop, shouldPlayDesktopSound } from "./nativeNotices";
import type { NativeNotice } from "./nativeNotices";
import type { NewNotification } from "./notification";
import type { NoticesState, NoticesStore } from "./noticesStore";

/** What every source of notices works with. All of it tells the newest state whenever it is asked. */
export interface NoticeDependencies {
  notices: NoticesStore;
  session: SessionSource;
  gateway: Gateway;
  /** Whether the user is looking at the client. */
  isAppActive: () => boolean;
}

/** Do-not-disturb: entries and counters go on, everything that draws attention stops. */
export function isDoNotDisturb({ session }: NoticeDependencies): boolean {
  return session.getState().user?.status === "dnd";
}

/** How an entry announces itself outside the page. */
export interface Announcement {
  title: string;
  body: string;
  icon?: Path | null;
  fallbackName?: string;
  clickPath: string;
  /** Sounds in a browser, where there are no native notices. */
  playFallbackSound: () => void;
}

/** Makes an entry and, unless it is silent or the user is in do-not-disturb, a toast and a native notice. */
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

/** Shows a native notice, or sounds in a browser. */
export async function announce(notice: NativeNotice, playFallbackSound: () => void): Promise<void> {
  const shown = await notifyDesktop(notice);
  if (!shown && !desktopShell()?.isDesktop) playFallbackSound();
}

/** Unread counts of the service, which may not know yet that the user reads what is open. */
export function takeCounters(
  { notices, isAppActive }: NoticeDependencies,
  counters: Partial<Pick<NoticesState, "dialogCounters" | "channelCounters">>,
): void {
  notices.setState(counters);
  if (isAppActive()) notices.getState().markOpenRead();
}
