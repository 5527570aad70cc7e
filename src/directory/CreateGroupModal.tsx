import { CircleCheck } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useStore } from "zustand";
import type { NewGuild } from "../core/api/guilds";
import { Modal } from "../ui/Modal";
import { takeFocus } from "../ui/usePopup";
import { FoundingForm } from "./founding/FoundingForm";
import { createFounding } from "./founding/guildFounding";
import { KindChoice } from "./founding/KindChoice";
import "./founding/founding.css";

interface Props {
  isOpen: boolean;
  onClose: () => void;
  /** Founds the guild. What it fails with is shown here, and what was typed stays. */
  onCreate: (guild: NewGuild) => Promise<unknown>;
}

/** The window in which a guild is founded. */
export function CreateGroupModal({ isOpen, ...window }: Props) {
  return isOpen && <FoundingWindow {...window} />;
}

function FoundingWindow({ onClose, onCreate }: Omit<Props, "isOpen">) {
  const [founding] = useState(() => createFounding(onCreate));
  useEffect(() => void founding.getState().checkAccess(), [founding]);
  const step = useStore(founding, (state) => state.step);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (step === "done") close();
  }, [step]);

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
