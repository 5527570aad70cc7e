import { X } from "lucide-react";
import { useEffect, useId, useRef } from "react";
import type { ReactNode } from "react";
import { IconButton } from "../IconButton";
import { Modal } from "../Modal";
import { isTextField } from "../isTextField";
import { useEscape } from "../overlay";
import { SettingsHeading } from "./SettingsHeading";
import "./settings.css";

interface Props {
  title: string;
  note?: string;
  /** Covers the page that it belongs to instead of lying over it as a dialog. */
  fullPage?: boolean;
  onClose: () => void;
  /** A settings frame. */
  children: ReactNode;
}

/** Settings of what is open: a way in, and a way back to it. */
export function SettingsWindow({ title, note, fullPage = false, onClose, children }: Props) {
  const titleId = useId();
  const close = <IconButton icon={X} label="Закрыть" size={20} onClick={onClose} />;
  const content = (
    <>
      <SettingsHeading level={1} id={titleId} title={title} note={note} aside={close} />
      {children}
    </>
  );
  return fullPage ? (
    <Cover titleId={titleId} onClose={onClose}>
      {content}
    </Cover>
  ) : (
    <Modal className="settings-dialog" labelledBy={titleId} onClose={onClose}>
      {content}
    </Modal>
  );
}

interface CoverProps {
  titleId: string;
  onClose: () => void;
  children: ReactNode;
}

/** The taskbar stays of use beside it, so it doesn't hold the focus: what it covers should be `inert`. */
function Cover({ titleId, onClose, children }: CoverProps) {
  const coverRef = useRef<HTMLElement>(null);
  useEscape(true, () => {
    const cover = coverRef.current!;
    // Whoever only wants out of a field doesn't lose what he has typed in it.
    const isTyping = cover.contains(document.activeElement) && isTextField(document.activeElement);
    if (isTyping) cover.focus({ preventScroll: true });
    else onClose();
  });
  useEffect(() => {
    const opener = document.activeElement;
    coverRef.current?.focus({ preventScroll: true });
    return () => {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, []);
  return (
    <section ref={coverRef} className="settings-cover" aria-labelledby={titleId} tabIndex={-1}>
      {children}
    </section>
  );
}
