import { useId, useRef } from "react";
import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { X } from "lucide-react";
import { IconButton } from "./IconButton";
import { asNewcomer } from "./newcomers";
import { useOverlay } from "./overlay";

interface Props {
  title?: ReactNode;
  /** Called by a click beside the box and by Escape. */
  onClose: () => void;
  /** Of the box; its backdrop is `.modal-backdrop:has(> .the-class)`. */
  className?: string;
  /** Id of the heading, when the content brings its own instead of `title`. */
  labelledBy?: string;
  closeOnEscape?: boolean;
  /** False where a slip of the hand would lose something. */
  closeOnPress?: boolean;
  /** Beside the title, in sight however long the box is. False for a few words with their answers. */
  closeButton?: boolean;
  /** True for what nobody has opened: who writes or presses something just then goes on with it. */
  comesByItself?: boolean;
  children: ReactNode;
}

/** A dialog over the whole page. It takes the focus, holds it, and gives it back. */
export function Modal({
  title,
  onClose,
  className = "",
  labelledBy,
  closeOnEscape = true,
  closeOnPress = true,
  closeButton = true,
  comesByItself = false,
  children,
}: Props) {
  const boxRef = useRef<HTMLDialogElement>(null);
  /** Whoever marks a text in the box may let go beside it, which the browser tells as a click there. */
  const hasBegunInside = useRef(false);
  const titleId = useId();
  useOverlay(boxRef, true, () => {
    if (closeOnEscape) {
      onClose();
    }
  });

  const heading = title ? (
    <h2 id={titleId} className="modal-title">
      {title}
    </h2>
  ) : null;
  return createPortal(
    <div
      ref={comesByItself ? asNewcomer : undefined}
      className="modal-backdrop"
      role="presentation"
      onPointerDown={({ target, currentTarget }) => {
        hasBegunInside.current = target !== currentTarget;
      }}
      onClick={({ target, currentTarget }) => {
        if (closeOnPress && target === currentTarget && !hasBegunInside.current) onClose();
      }}
    >
      <dialog
        open
        ref={boxRef}
        className={`modal ${className}`}
        aria-modal="true"
        aria-labelledby={labelledBy ?? (title ? titleId : undefined)}
        tabIndex={-1}
      >
        {title && closeButton ? (
          <header className="modal-head">
            {heading}
            <IconButton icon={X} label="Закрыть" size={20} onClick={onClose} />
          </header>
        ) : (
          heading
        )}
        {children}
      </dialog>
    </div>,
    document.body,
  );
}
