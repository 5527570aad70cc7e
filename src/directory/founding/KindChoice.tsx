/*
 * Offers two kinds of server in a modal and moves the shared founding store on to the step of the
 * chosen one. Nothing is founded here: a press calls goTo, which sets the step and clears the last
 * error. Whether the second button can be pressed depends on the signed-in user's PRO subscription
 * and on the staff answer kept in the store.
 */
import { Crown, Server } from "lucide-react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { useAuth } from "../../core/session/AuthProvider";
import { Modal } from "../../ui/Modal";
import { takeFocus } from "../../ui/usePopup";
import type { Founding } from "./guildFounding";

interface Props {
  founding: StoreApi<Founding>;
  onClose: () => void;
}

/** A standard server or one for a community. */
export function KindChoice({ founding, onClose }: Props) {
  const { isAdmin, goTo } = useStore(founding);
  const hasPro = useAuth((auth) => Boolean(auth.user?.subscriptionPro));
  // isAdmin is null until the service has answered, and checkAccess turns a failed check into
  // false. Comparing with true keeps the button disabled in both cases. A PRO account doesn't wait
  // for that answer: with hasPro true the button works while isAdmin is still null.
  const canPro = hasPro || isAdmin === true;
  return (
    <Modal title="Создание сервера" className="founding" onClose={onClose}>
      <p className="muted">Выберите тип сервера для продолжения.</p>
      <div className="founding-kinds">
        <button
          type="button"
          className="founding-kind"
          ref={takeFocus}
          onClick={() => goTo("standard")}
        >
          <Server aria-hidden size={24} strokeWidth={1.75} />
          <b>Создать сервер</b>
          <span className="caption">Быстрое создание стандартного сервера для общения.</span>
        </button>
        <button
          type="button"
          className="founding-kind is-pro"
          disabled={!canPro}
          onClick={() => goTo("pro")}
        >
          <Crown aria-hidden size={24} strokeWidth={1.75} />
          <span className="founding-pro">Pro</span>
          <b>Создать сервер-сообщество</b>
          <span className="caption">Расширенный запуск для авторов и публичных сообществ.</span>
          {isAdmin === null && <span className="caption">Проверяем доступ...</span>}
          {isAdmin !== null && !canPro && (
            <span className="caption">Доступно только пользователям PRO</span>
          )}
        </button>
      </div>
    </Modal>
  );
}
