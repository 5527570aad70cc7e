import { useId, useRef, useState } from "react";
import type { MouseEvent, ReactNode } from "react";
import { createPortal } from "react-dom";
import { X } from "lucide-react";
import { IconButton } from "./IconButton";
import { useOverlay } from "./overlay";
import { DOUBLE_PRESS_MS } from "./pressOnce";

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
  children,
}: Props) {
  const boxRef = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  useOverlay(boxRef, true, () => {
    if (closeOnEscape) {
      onClose();
    }
  });

  // Selecting text often ends beside the box: only a press that began there closes it.
  const pressedInside = useRef(false);
  // The second press of a double one that opened the box was not meant for what lies there now.
  const isMeant = useRef(false);
  const [openedAt] = useState(() => performance.now());
  function handlePress({ target, currentTarget, detail }: MouseEvent): void {
    pressedInside.current = target !== currentTarget;
    if (detail < 2) isMeant.current = true;
  }
  function dropStrayClick(event: MouseEvent): void {
    // Taps are not counted: nobody reads as fast as he taps twice.
    const isTap = (event.nativeEvent as PointerEvent).pointerType === "touch";
    const isStray = isTap
      ? event.timeStamp - openedAt < DOUBLE_PRESS_MS
      : event.detail > 1 && !isMeant.current;
    if (!isStray) return;
    event.preventDefault();
    event.stopPropagation();
  }
  function handleClick({ target, currentTarget }: MouseEvent): void {
    if (closeOnPress && target === currentTarget && !pressedInside.current) {
      onClose();
    }
  }

  const heading = title ? (
    <h2 id={titleId} className="modal-title">
      {title}
    </h2>
  ) : null;
  return createPortal(
    <div
      className="modal-backdrop"
      role="presentation"
      onMouseDownCapture={handlePress}
      onClickCapture={dropStrayClick}
      onClick={handleClick}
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
