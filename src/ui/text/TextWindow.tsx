/*
 * Draws the text held in openText in a modal window, and nothing while the store holds null. The
 * text is cut into parts once, and a virtual list draws those near the view with the `draw` that
 * came along with it. The copy button gets the uncut text.
 */
import { useEffect, useId, useMemo } from "react";
import type { ReactNode } from "react";
import { X } from "lucide-react";
import { useStore } from "zustand";
import { CopyButton } from "../CopyButton";
import { IconButton } from "../IconButton";
import { VirtualList } from "../list/VirtualList";
import { Modal } from "../Modal";
import { drawnText } from "./drawnText";
import { textParts } from "./textParts";
import { openText } from "./openText";
import "./TextWindow.css";

/** A text of any length, of which only the part in view is drawn. */
export function TextWindow() {
  const { shown, close } = useStore(openText);
  // Another page leaves it behind.
  useEffect(() => close, [close]);
  return shown && <Reader {...shown} onClose={close} />;
}

interface Props {
  text: string;
  draw: (part: string) => ReactNode;
  onClose: () => void;
}

function Reader({ text, draw, onClose }: Props) {
  const titleId = useId();
  // A part's place serves as its id: the parts come from the text alone, so the ids hold as long
  // as the text does.
  const parts = useMemo(() => textParts(text).map((part, id) => ({ id, part })), [text]);
  // One line break at a part's end is dropped, since the paragraph already ends the line.
  const drawPart = useMemo(
    () =>
      ({ part }: { part: string }) => <p>{drawnText(part.replace(/\r?\n$/, ""), draw)}</p>,
    [draw],
  );
  return (
    <Modal className="text-window" labelledBy={titleId} onClose={onClose}>
      <header>
        <h2 id={titleId} className="modal-title grow">
          Весь текст
        </h2>
        <CopyButton text={text} iconOnly />
        <IconButton icon={X} label="Закрыть" size={20} onClick={onClose} />
      </header>
      <VirtualList items={parts} renderItem={drawPart} overscanCount={1} estimatedItemSize={660} />
    </Modal>
  );
}
