import { useId, useLayoutEffect, useRef } from "react";
import { useLocation } from "react-router";
import { desktopShell } from "../../core/desktopShell";
import { describeNotice } from "../../core/notices/noticeKinds";
import type { NotificationToast } from "../../core/notices/notification";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { asNewcomer } from "../../ui/newcomers";
import { pressOnce } from "../../ui/pressOnce";
import { NoticePicture, NoticeText } from "./NoticeBody";
import { placeToasts } from "./toastPlace";
import { useOpenNotice } from "./useOpenNotice";
import "./notices.css";

/** What has just happened, for some seconds, over every signed-in page. */
export function NotificationsToasts() {
  // The shell shows native notices instead.
  return desktopShell()?.isDesktop ? null : <ToastStack />;
}

/** There also while it is empty: assistive technology tells only what comes into a list that it knows. */
function ToastStack() {
  const toasts = useNotifications((notices) => notices.toasts);
  const { pathname } = useLocation();
  const stackRef = useRef<HTMLUListElement>(null);
  // Before the first paint: a toast never jumps under a finger that is on its way to a button.
  useLayoutEffect(() => {
    const stack = stackRef.current!;
    if (toasts.length > 0) return placeToasts(stack);
    // The next ones begin in the corner again.
    stack.style.translate = "";
    return undefined;
  }, [toasts, pathname]);
  return (
    <ul ref={stackRef} className="toast-stack" aria-live="polite">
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
    <li ref={asNewcomer} className="toast-item">
      <button
        type="button"
        className="notice-open"
        aria-labelledby={bodyId}
        {...pressOnce(() => {
          dismissToast(toast.toastId);
          openNotice(toast);
        })}
      />
      <NoticePicture content={content} className="toast-avatar" />
      <div id={bodyId} className="toast-body">
        <NoticeText line={content.title} className="toast-title" />
        <NoticeText line={content.text} className="toast-text" />
      </div>
    </li>
  );
}
