import { CircleCheck } from "lucide-react";
import { useEffect, useEffectEvent, useId } from "react";
import { createPortal } from "react-dom";
import { useEscape } from "./overlay";
import "./DoneNotice.css";

const SHOWN_MS = 2000;

interface Props {
  /** Null shows nothing; each new text is shown for two seconds. */
  text: string | null;
  onClose: () => void;
}

/**
 * Says over the dimmed page that something was done, and goes by itself. It leaves the keyboard where
 * it is: who types on meanwhile loses no letter.
 */
export function DoneNotice({ text, onClose }: Props) {
  const titleId = useId();
  const close = useEffectEvent(onClose);
  useEscape(text !== null, onClose);
  useEffect(() => {
    const timer = text !== null && setTimeout(() => close(), SHOWN_MS);
    return () => clearTimeout(timer || undefined);
  }, [text]);

  if (text === null) {
    return null;
  }
  return createPortal(
    <div
      className="modal-backdrop"
      role="presentation"
      onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      <dialog open className="modal done-notice" aria-labelledby={titleId}>
        <CircleCheck aria-hidden size={32} strokeWidth={1.75} />
        <h2 id={titleId} className="modal-title">
          Готово
        </h2>
        <output className="muted">{text}</output>
        <button type="button" className="btn btn-wide" onClick={onClose}>
          Ок
        </button>
      </dialog>
    </div>,
    document.body,
  );
}
