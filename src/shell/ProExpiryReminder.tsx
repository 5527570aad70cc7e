import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { getProExpiryReminder } from "../core/api/guilds";
import { useNotifications } from "../core/notices/NotificationsProvider";
import { toId } from "../core/recordFields";
import type { Id } from "../core/records";
import { useAuth } from "../core/session/AuthProvider";
import { Modal } from "../ui/Modal";
import { toProExpiryNotice } from "./proExpiryNotice";
import type { ProExpiryNotice } from "./proExpiryNotice";
import "./ProExpiryReminder.css";

/** Tells the user once after sign-in that the PRO of their guilds has ended. */
export function ProExpiryReminder() {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const { notice, close } = useProExpiryNotice(userId);
  const navigate = useNavigate();
  if (!notice) {
    return null;
  }

  const openStore = () => {
    close();
    void navigate("/store");
  };
  return (
    <Modal
      title={notice.title}
      className="pro-expiry-reminder"
      onClose={close}
      closeOnEscape={false}
      closeButton={false}
      comesByItself
    >
      <p className="muted">{notice.text}</p>
      <p className="muted">Продление за Coins: {notice.renewalCostCoins}.</p>
      <div className="modal-actions">
        <button type="button" className="btn-ghost" onClick={close}>
          Позже
        </button>
        <button type="button" className="btn" onClick={openStore}>
          Купить PRO
        </button>
        <button type="button" className="btn" onClick={openStore}>
          Пополнить Coins
        </button>
      </div>
    </Modal>
  );
}

function useProExpiryNotice(userId: Id | null) {
  const pushSystemNotification = useNotifications((notices) => notices.pushSystemNotification);
  const [notice, setNotice] = useState<ProExpiryNotice | null>(null);
  const askedFor = useRef<Id | null>(null);
  /** The user for whom a reply may still be shown; null once the frame is gone. */
  const present = useRef<Id | null>(null);

  const remind = useEffectEvent(async (id: Id) => {
    let found: ProExpiryNotice | null;
    try {
      found = toProExpiryNotice(await getProExpiryReminder());
    } catch {
      // The service decides when to remind; it will do so on another day.
      return;
    }
    if (found && present.current === id) {
      pushSystemNotification({ title: found.title, text: found.text, actionPath: "/store" });
      setNotice(found);
    }
  });

  useEffect(() => {
    present.current = userId;
    if (userId !== askedFor.current) {
      askedFor.current = userId;
      setNotice(null);
      if (userId !== null) {
        void remind(userId);
      }
    }
    return () => {
      present.current = null;
    };
  }, [userId]);

  return { notice, close: () => setNotice(null) };
}
