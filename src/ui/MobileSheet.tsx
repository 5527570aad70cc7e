/*
 * Renders a titled panel with a backdrop into `document.body`, and sends the backdrop, the cross
 * and the overlay hook through the same `onClose`. Whether it shows is up to the parent: `open`
 * comes in as a prop, and nothing here changes it. While it is open, the body carries a class of
 * its own for the stylesheet.
 */
import { useEffect, useId, useRef } from "react";
import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { X } from "lucide-react";
import { IconButton } from "./IconButton";
import { useOverlay } from "./overlay";
import "./MobileSheet.css";

interface Props {
  open: boolean;
  onClose: () => void;
  title?: string;
  side?: "left" | "right";
  /** The content stays, hidden, while the sheet is closed, and keeps its state. */
  keepMounted?: boolean;
  className?: string;
  children: ReactNode;
}

/** A panel that slides over a phone's screen from one side. */
export function MobileSheet({
  open,
  onClose,
  title = "",
  side = "left",
  keepMounted = false,
  className = "",
  children,
}: Props) {
  const panelRef = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  useOverlay(panelRef, open, onClose);

  useEffect(() => {
    if (!open) {
      return undefined;
    }
    document.body.classList.add("mobile-sheet-lock");
    // Runs when `open` turns false, and also when the sheet unmounts while still open, so the
    // class doesn't outlast it.
    return () => document.body.classList.remove("mobile-sheet-lock");
  }, [open]);

  // The hooks above must run on every render, so this return comes after them. With `keepMounted`
  // a closed sheet goes on to the portal, where `inert` keeps focus and presses out of it.
  if (!open && !keepMounted) {
    return null;
  }
  return createPortal(
    <div
      className={`mobile-sheet-root ${open ? "is-open" : ""} ${className}`}
      aria-hidden={!open}
      inert={!open}
    >
      <button
        type="button"
        className="mobile-sheet-backdrop"
        aria-label="Закрыть"
        tabIndex={open ? 0 : -1}
        onClick={onClose}
      />
      <dialog
        open
        ref={panelRef}
        className={`mobile-sheet-panel is-${side}`}
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <header className="mobile-sheet-header">
          <h2 id={titleId} className="truncate">
            {title}
          </h2>
          <IconButton icon={X} label="Закрыть" size={20} onClick={onClose} />
        </header>
        <div className="mobile-sheet-content">{children}</div>
      </dialog>
    </div>,
    document.body,
  );
}
