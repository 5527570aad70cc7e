import { onCallLog } from "../dialogs/callLog";
import { callTypeLabel } from "../dialogs/callTypeLabel";
import { resolveMediaUrl } from "../people/mediaUrl";
import { formatDisplayName } from "../people/userTag";
import { toId, userImageOf } from "../recordFields";
import type { Id, UserSummary } from "../records";
import { notifyDesktop, openNotice } from "./nativeNotices";
import type { NoticeDependencies } from "./raiseNotice";

const TITLE = "Пропущенный звонок";

export function followMissedCalls({ notices }: NoticeDependencies): () => void {
  return onCallLog(({ type, fromUserName, ...entry }) => {
    const dialogId = toId(entry.dialogId);
    if (type !== "missed" || dialogId === null) return;
    notices.getState().pushSystemNotification({
      title: TITLE,
      text: `${fromUserName?.trim() || "Пользователь"} · Откройте диалог, чтобы перезвонить.`,
      actionPath: `/dm/${dialogId}`,
      collapseKey: `missed-call:${dialogId}`,
      category: "missed-call",
      // The call itself has shown a native notice.
      desktop: false,
    });
  });
}

interface MissedCall {
  dialogId: Id;
  fromUser: UserSummary | null;
  callType: string | null;
}

/** Outside the page, and in do-not-disturb, too: whoever comes back wants to know who has called. */
export async function showMissedCallNotification({
  dialogId,
  fromUser,
  callType,
}: MissedCall): Promise<void> {
  const name = fromUser ? formatDisplayName(fromUser) : TITLE;
  const body = `${name} - ${callTypeLabel(callType)}`;
  const image = fromUser && userImageOf(fromUser);
  const tag = `dm-missed-call:${dialogId}`;
  const clickPath = `/dm/${dialogId}`;
  const isShown = await notifyDesktop({ title: TITLE, body, icon: image, tag, clickPath });
  // Nobody is asked for the permission on behalf of a call that is over.
  if (isShown || typeof Notification !== "function" || Notification.permission !== "granted") {
    return;
  }
  try {
    const icon = image ? resolveMediaUrl(image) : undefined;
    const notice = new Notification(TITLE, { body, icon, tag, silent: true });
    notice.addEventListener("click", () => {
      window.focus();
      openNotice(clickPath);
    });
  } catch {
    // Phones show notices of another kind only.
  }
}
