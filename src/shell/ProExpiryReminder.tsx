/*
 * Asks the service once for each mount whether to remind, and turns its answer into a notice. A
 * notice goes two ways: as a system notification that leads to the store, and into the state that
 * opens the dialog. A failed request or an answer without a notice leaves the screen as it was.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { getProExpiryReminder } from "../core/api/guilds";
import { useNotifications } from "../core/notices/NotificationsProvider";
import { Modal } from "../ui/Modal";
import { toProExpiryNotice } from "./proExpiryNotice";
import type { ProExpiryNotice } from "./proExpiryNotice";
import "./ProExpiryReminder.css";

/** Tells the user once after sign-in that the PRO of their guilds has ended. */
export function ProExpiryReminder() {
  const { notice, close } = useProExpiryNotice();
  const navigate = useNavigate();
  if (!notice) {
    return null;
  }

  // Closing clears the notice, so that the dialog doesn't stay over the store if this component
  // outlives the change of page.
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

function useProExpiryNotice() {
  const pushSystemNotification = useNotifications((notices) => notices.pushSystemNotification);
  const [notice, setNotice] = useState<ProExpiryNotice | null>(null);
  // A ref outlasts the second effect run of strict mode, and changing it draws nothing.
  const isAsked = useRef(false);

  // As an effect event it reads the latest `pushSystemNotification` without being a dependency of
  // the effect.
  const remind = useEffectEvent(async () => {
    let found: ProExpiryNotice | null;
    try {
      found = toProExpiryNotice(await getProExpiryReminder());
    } catch {
      // The service decides when to remind; it will do so on another day.
      return;
    }
    if (!found) return;
    pushSystemNotification({ title: found.title, text: found.text, actionPath: "/store" });
    setNotice(found);
  });

  useEffect(() => {
    if (!isAsked.current) void remind();
    // Set as soon as the request starts, not when it ends: a second run during the wait would
    // otherwise ask again and notify twice.
    isAsked.current = true;
  }, []);

  return { notice, close: () => setNotice(null) };
}
