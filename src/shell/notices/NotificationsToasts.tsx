import { useId } from "react";
import { desktopShell } from "../../core/desktopShell";
import type { NotificationToast } from "../../core/notices/notification";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { NoticePicture, NoticeText } from "./NoticeBody";
import { describeNotice } from "./noticeContent";
import { useOpenNotice } from "./useOpenNotice";
import "./notices.css";

/** What has just happened, for some seconds, over every signed-in page. */
export function NotificationsToasts() {
  const toasts = useNotifications((notices) => notices.toasts);
  // The shell shows native notices instead.
  if (toasts.length === 0 || desktopShell()?.isDesktop) return null;
  return (
    <ul className="toast-stack" aria-live="polite">
      {toasts.map((toast) => (
        <Toast key={toast.toastId} toast={toast} />
      ))}
    </ul>
  );
}

/** As in the list behind the bell, the button lies over the card and under the sender's name. */
function Toast({ toast }: { toast: NotificationToast }) {
  const bodyId = useId();
  const dismissToast = useNotifications((notices) => notices.dismissToast);
  const openNotice = useOpenNotice();
  const content = describeNotice(toast);
  return (
    <li className="toast-item">
      <button
        type="button"
        className="notice-open"
        aria-labelledby={bodyId}
        onClick={() => {
          dismissToast(toast.toastId);
          openNotice(toast);
        }}
      />
      <NoticePicture content={content} className="toast-avatar" />
      <div id={bodyId} className="toast-body">
        <NoticeText line={content.title} className="toast-title" />
        <NoticeText line={content.text} className="toast-text" />
      </div>
    </li>
  );
}
