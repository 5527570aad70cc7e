/*
 * Turns the payload of a system notification into an entry in the notices store and, where
 * allowed, a call to announce with its sound. Blank fields get their fallbacks first. The entry is
 * added in any case; do-not-disturb and the payload's switches decide only on the toast and the
 * announcement.
 */
import { playNotificationSound } from "../sounds";
import { shouldPlayDesktopSound } from "./nativeNotices";
import type { SystemNotificationPayload } from "./notification";
import { announce, isDoNotDisturb } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";

/** The account screens that system notices open. */
export const SYSTEM_SECTION_PATHS = {
  achievements: "/settings?section=achievements",
  payments: "/settings?section=payments",
  progression: "/settings?section=progression",
} as const;

export function pushSystemNotification(
  dependencies: NoticeDependencies,
  payload: SystemNotificationPayload,
): void {
  const title = payload.title?.trim() || "Системное уведомление";
  const text = payload.text?.trim() ?? "";
  const actionPath = payload.actionPath?.trim() ?? "";
  const tag = payload.tag?.trim();
  // Without a collapse key or a tag, the title and the path make up the key; the text steps in for
  // an empty path, as in "system:Bonus:hello".
  const key = payload.collapseKey?.trim() || tag || `system:${title}:${actionPath || text}`;
  const avatar = payload.avatar || payload.icon || null;
  const label = firstTwo(payload.label) || firstTwo(title);
  const category = payload.category?.trim() ?? "";

  // What the user has done himself is loud even under do-not-disturb.
  const isLoud = payload.isOwnDoing === true || !isDoNotDisturb(dependencies);
  // An active app keeps the notice inside, unless desktopWhenActive is true.
  const mayLeaveThePage =
    payload.desktop !== false &&
    (payload.desktopWhenActive === true || !dependencies.isAppActive());
  const sound = payload.sound !== false && shouldPlayDesktopSound(key, payload.soundCooldownMs);

  dependencies.notices.getState().addNotification(
    {
      type: "system",
      collapseKey: key,
      data: { title, text, actionPath, avatar, label, category },
    },
    { showToast: isLoud && payload.showToast !== false },
  );
  if (isLoud && mayLeaveThePage) {
    void announce(
      { title, body: text, icon: avatar, tag: tag || key, sound, clickPath: actionPath },
      () => sound && playNotificationSound(),
    );
  }
}

/** By characters, so that an emoji stays whole. */
function firstTwo(text: string | undefined): string {
  return Array.from((text ?? "").trim())
    .slice(0, 2)
    .join("");
}
