/*
 * Shows the steps of founding a guild and tells the caller when one is founded. The outer
 * component listens to the session's founding store even while it draws nothing, so a late result
 * still reaches `onFounded`. The inner window exists only while open: mounting it calls the
 * store's `open` and `checkAccess`, and from then on `step` picks what is drawn.
 */
import { CircleCheck } from "lucide-react";
import { useContext, useEffect, useEffectEvent, useLayoutEffect } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { holdPageWhile } from "../core/holdPageWhile";
import type { Guild } from "../core/records";
import { AuthContext } from "../core/session/AuthProvider";
import { Modal } from "../ui/Modal";
import { takeFocus } from "../ui/usePopup";
import { FoundingForm } from "./founding/FoundingForm";
import { foundingOf } from "./founding/guildFounding";
import type { Founding } from "./founding/guildFounding";
import { KindChoice } from "./founding/KindChoice";
import "./founding/founding.css";

interface Props {
  isOpen: boolean;
  onClose: () => void;
  /** Also when the window was closed while the guild was being founded. */
  onFounded: (guild: Guild) => void;
}

/** The window in which a guild is founded. */
export function CreateGroupModal({ isOpen, onClose, onFounded }: Props) {
  const founding = foundingOf(useContext(AuthContext)!);
  // An effect event sees the props of the latest render: `isOpen` is as it stands when the guild
  // arrives, and new callbacks do not restart the subscription below.
  const take = useEffectEvent((guild: Guild, step: Founding["step"]) => {
    onFounded(guild);
    // Of a standard server nothing more is said. By now another window may be open in place of this one.
    if (isOpen && step !== "pro-success") onClose();
  });
  useEffect(
    () =>
      founding.subscribe(({ founded, step }, before) => {
        // The listener runs at every change of the store while `founded` may stay set; comparing
        // it with the state before reports a guild once.
        if (founded && founded !== before.founded) take(founded, step);
      }),
    [founding],
  );
  return isOpen && <FoundingWindow founding={founding} onClose={onClose} />;
}

interface WindowProps {
  founding: StoreApi<Founding>;
  onClose: () => void;
}

function FoundingWindow({ founding, onClose }: WindowProps) {
  useLayoutEffect(() => {
    founding.getState().open();
    void founding.getState().checkAccess();
  }, [founding]);
  // A typed name or description alone does not meet this condition; a chosen picture or a running
  // request does.
  useEffect(
    () =>
      holdPageWhile(founding, ({ busy, avatar, banner, background }) =>
        Boolean(busy || avatar || banner || background),
      ),
    [founding],
  );
  const step = useStore(founding, (state) => state.step);

  if (step === "choose") return <KindChoice founding={founding} onClose={onClose} />;
  if (step !== "pro-success") return <FoundingForm founding={founding} onClose={onClose} />;
  return (
    <Modal title="Сервер создан" className="founding-done" closeButton={false} onClose={onClose}>
      <CircleCheck aria-hidden size={48} strokeWidth={1.5} />
      <p className="muted">
        Вы успешно создали сервер с расширенными правами для авторов и публичных сообществ.
      </p>
      <button type="button" className="btn btn-wide" ref={takeFocus} onClick={onClose}>
        Отлично
      </button>
    </Modal>
  );
}
