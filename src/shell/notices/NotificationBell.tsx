/*
 * Shows the unread count on a button and, while the popup is open, the first entries of the shared
 * notification store. Opening an entry goes through the row's callback, which closes the popup and
 * hands the notice to useOpenNotice. The popup's state lives in the bell, and the list only gets
 * the means to close it.
 */
import { Bell } from "lucide-react";
import { useId } from "react";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { usePopup } from "../../ui/usePopup";
import { NotificationRow } from "./NotificationRow";
import { useOpenNotice } from "./useOpenNotice";
import "./notices.css";

/**
 * Limits the drawn rows, not the count: with 20 unread entries the badge says 20 and the list
 * shows 12.
 */
const ROW_LIMIT = 12;

/** The taskbar's bell with the number of unread entries, and the list that it opens. */
export function NotificationBell() {
  // Selects the number alone, so the closed bell does not depend on the entries themselves.
  const unreadCount = useNotifications((notices) => notices.unreadCount);
  const { isOpen, close, areaRef, opener } = usePopup();
  // Ties the count to the button as its description, since the label stays the same. At zero there
  // is no badge, and the id points at nothing.
  const badgeId = useId();
  return (
    <div ref={areaRef}>
      <button
        {...opener}
        className="btn-icon taskbar-button notification-bell"
        title="Уведомления"
        aria-label="Уведомления"
        aria-describedby={badgeId}
      >
        <Bell size={20} strokeWidth={1.75} aria-hidden />
        {unreadCount > 0 && (
          <span id={badgeId} className="badge">
            {unreadCount}
          </span>
        )}
      </button>
      {isOpen && <NotificationList onClose={close} />}
    </div>
  );
}

/**
 * Mounted only while the popup is open, so it follows the entries for just that time.
 */
function NotificationList({ onClose }: { onClose: () => void }) {
  const notifications = useNotifications((notices) => notices.notifications);
  const markAllRead = useNotifications((notices) => notices.markAllRead);
  const openNotice = useOpenNotice();
  return (
    <div className="menu taskbar-popup notification-dropdown" tabIndex={-1}>
      <div className="notification-header">
        <h2>Уведомления</h2>
        {notifications.length > 0 && (
          <button type="button" className="btn-link" onClick={markAllRead}>
            Прочитать все
          </button>
        )}
      </div>
      {notifications.length === 0 ? (
        <p className="list-state">Новых уведомлений нет</p>
      ) : (
        <ul className="notification-list">
          {notifications.slice(0, ROW_LIMIT).map((notice) => (
            <NotificationRow
              key={notice.id}
              notice={notice}
              onOpen={() => {
                // The popup has to be closed here, as the row knows nothing of it.
                onClose();
                openNotice(notice);
              }}
            />
          ))}
        </ul>
      )}
    </div>
  );
}
