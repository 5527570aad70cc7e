/*
 * Draws one entry of the bell's list and, for a friend request, lets the user answer it on the
 * spot. Other entries are opened through the callback from the list. An answer goes to the server
 * first, and the entry leaves the shared store only once the request is settled.
 */
import { Check, X } from "lucide-react";
import { useId, useState } from "react";
import { acceptFriendRequest, rejectFriendRequest } from "../../core/api/friends";
import { refusalStatus } from "../../core/api/refusal";
import { describeNotice } from "../../core/notices/noticeKinds";
import type { NotificationItem } from "../../core/notices/notification";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import type { Id } from "../../core/records";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { pressOnce } from "../../ui/pressOnce";
import { NoticePicture, NoticeText } from "./NoticeBody";

interface RowProps {
  notice: NotificationItem;
  onOpen: () => void;
}

/**
 * An entry behind the bell. The button lies over the row instead of around it, because the row holds
 * buttons of its own: the sender's name, and the answers to a friend request.
 */
export function NotificationRow({ notice, onOpen }: RowProps) {
  // The opening button has no text of its own and takes its accessible name from the element with
  // this id.
  const contentId = useId();
  const content = describeNotice(notice);
  // A request gets the two answers in place of the opening button and the unread dot, so onOpen is
  // never called for it.
  const isRequest = notice.type === "friend";
  return (
    <li ref={leaveFocusAround} className={`notification-item ${notice.read ? "read" : ""}`}>
      {!isRequest && (
        <button
          type="button"
          className="notice-open"
          aria-labelledby={contentId}
          onClick={onOpen}
        />
      )}
      <NoticePicture content={content} className="notification-avatar" />
      <div id={contentId} className="notification-content">
        <NoticeText line={content.title} className="notification-title" />
        <NoticeText line={content.text} className="notification-text" />
      </div>
      {isRequest ? (
        <RequestActions noticeId={notice.id} requestId={notice.data.requestId} />
      ) : (
        !notice.read && <span className="notification-dot" />
      )}
    </li>
  );
}

/**
 * Needs both ids: requestId names the request to the server, noticeId the entry in the store.
 */
function RequestActions({ noticeId, requestId }: { noticeId: string; requestId: Id }) {
  const removeNotification = useNotifications((notices) => notices.removeNotification);
  const [isAnswering, setAnswering] = useState(false);

  // Accepting and rejecting differ only in the call passed in. Success and a 404 both go on to
  // remove the entry; any other failure, say a 500, returns early and keeps it.
  const answer = async (send: (requestId: Id) => Promise<void>) => {
    setAnswering(true);
    try {
      await send(requestId);
    } catch (refusal) {
      // The row stays, so that the user may press again; but not for a request that is there no more.
      if (refusalStatus(refusal) !== 404) return;
    } finally {
      // Runs on the early return too, otherwise a failed answer would leave the buttons waiting
      // for good.
      setAnswering(false);
    }
    removeNotification(noticeId);
  };

  // Both buttons share isAnswering, so one answer under way counts for the other as well. On the
  // second, aria-busy follows the spread and overrides it, so the wait is not announced twice.
  return (
    <span className="notification-actions">
      <IconButton
        icon={Check}
        label="Принять"
        className="notification-action accept"
        {...pressOnce(() => void answer(acceptFriendRequest), isAnswering)}
      />
      <IconButton
        icon={X}
        label="Отклонить"
        className="notification-action reject"
        {...pressOnce(() => void answer(rejectFriendRequest), isAnswering)}
        aria-busy={false}
      />
    </span>
  );
}
