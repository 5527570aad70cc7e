import type { SystemNotificationPayload } from "./notification";
import type { NoticeDesk } from "./noticeDesk";

export function pushSystemNotification(
  _desk: NoticeDesk,
  _payload: SystemNotificationPayload,
): void {}
