import { desktopShell } from "../desktopShell";
import type { Gateway } from "../gateway/listenTo";
import { formatDisplayName } from "../people/userTag";
import type { Id } from "../records";
import type { SessionSource } from "../session/whileSignedIn";
import { playNotificationSound } from "../sounds";
import { notifyDesktop, shouldPlayDesktopSound } from "./nativeNotices";
import type { NativeNotice } from "./nativeNotices";
import { describeNotice } from "./noticeKinds";
import type { NoticeLine } from "./noticeKinds";
import type { NewNotification } from "./notification";
import type { NoticesStore } from "./noticesStore";

/** What the code that raises notices works with. */
export interface NoticeDependencies {
  notices: NoticesStore;
  session: SessionSource;
  userId: Id;
  gateway: Gateway;
  /** Whether the user is looking at the client. */
  isAppActive: () => boolean;
}

/**
 * In do-not-disturb there are entries and counters, but no toasts, native notices or sounds. Nor is anybody told what
 * was found out late for a user who has left.
 */
export function isDoNotDisturb({ session, userId }: NoticeDependencies): boolean {
  const { user } = session.getState();
  return user?.id !== userId || user.status === "dnd";
}

interface Manner {
  /** No more than an entry. */
  silent?: boolean;
  /** Heard in a browser, where there are no native notices. */
  playFallbackSound?: () => void;
}

/** Adds an entry and, unless it is silent or the user is in do-not-disturb, a toast and a native notice. */
export function raiseNotice(
  dependencies: NoticeDependencies,
  entry: NewNotification,
  { silent = false, playFallbackSound = playNotificationSound }: Manner = {},
): void {
  const loud = !silent && !isDoNotDisturb(dependencies);
  dependencies.notices.getState().addNotification(entry, { showToast: loud });
  if (!loud) return;
  const { collapseKey: tag } = entry;
  const notice = { ...outsideThePage(entry), tag, sound: shouldPlayDesktopSound(tag) };
  void announce(notice, playFallbackSound);
}

function outsideThePage(entry: NewNotification): Omit<NativeNotice, "tag"> {
  const { image, name, isGuild, title, text, path, native } = describeNotice(entry);
  return {
    title: native?.title ?? plain(title),
    body: native?.body ?? plain(text),
    icon: image,
    fallbackName: isGuild ? undefined : formatDisplayName({ username: name }),
    clickPath: native?.path ?? path,
  };
}

function plain({ words, user }: NoticeLine): string {
  const name = user === undefined ? "" : formatDisplayName(user);
  return [words, name].filter(Boolean).join(" ");
}

/** Shows a native notice, or plays a sound in a browser. */
export async function announce(notice: NativeNotice, playFallbackSound: () => void): Promise<void> {
  const shown = await notifyDesktop(notice);
  if (!shown && !desktopShell()?.isDesktop) playFallbackSound();
}
