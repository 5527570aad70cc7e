import { useEffect, useLayoutEffect, useRef } from "react";
import type { KeyboardEvent } from "react";
import { Check, X } from "lucide-react";
import { useStore } from "zustand";
import { GrowingField } from "../../ui/GrowingField";
import { IconButton } from "../../ui/IconButton";
import { composesWord } from "../../ui/composesWord";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useLongText } from "../../ui/text/useLongText";
import { useChat } from "../chatContext";
import { openField } from "../composer/strayLetters";
import { writeOn } from "../writeOn";

interface Props {
  /** It was scrolled back into view: whoever writes elsewhere by now goes on there. */
  hasReturned?: boolean;
}

/** The field in which a message is written anew, in its place in the list. Its keys are the composer's. */
export function MessageEditor({ hasReturned = false }: Props) {
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  const { kind, composer } = useChat();
  const value = useStore(composer, ({ editingValue }) => editingValue);
  const { setEditingValue, saveEditing, cancelEditing } = composer.getState();
  const { value: beginning, onText, note } = useLongText(value, setEditingValue);

  useEffect(() => {
    const field = fieldRef.current;
    const isWritingElsewhere = document.activeElement?.matches("input, textarea");
    if (!field || (hasReturned && isWritingElsewhere)) return;
    field.focus({ preventScroll: true });
  }, [hasReturned]);

  useEffect(() => keepInView(fieldRef.current), []);

  // Whoever was writing when he saw the mistake writes on.
  useLayoutEffect(() => {
    const editor = fieldRef.current!.closest(".message-editor")!;
    return () => {
      const isOver = composer.getState().editingMessageId === null;
      const halfWritten = openField();
      if (isOver && halfWritten?.value && editor.contains(document.activeElement)) {
        writeOn(halfWritten);
      }
    };
  }, [composer]);

  function handleKey(event: KeyboardEvent): void {
    if (composesWord(event.nativeEvent)) return;
    if (event.key === "Enter" && !event.shiftKey) {
      // Held down since it has opened the editor.
      if (!event.repeat) saveEditing();
    } else if (event.key === "Escape") cancelEditing();
    else return;
    event.preventDefault();
  }

  return (
    <div ref={leaveFocusAround} className="message-editor" data-in-hand>
      <GrowingField
        ref={fieldRef}
        placeholder={kind.looks.texts.editPlaceholder}
        aria-label="Новое сообщение"
        value={beginning}
        onChange={({ target }) => onText(target.value)}
        onKeyDown={handleKey}
      />
      <IconButton icon={Check} label="Сохранить" onClick={saveEditing} />
      <IconButton icon={X} label="Отмена" onClick={cancelEditing} />
      {note && <p className="caption">{note}</p>}
    </div>
  );
}

/** A phone's keyboard takes half of the list, which then shows its end and not what is being written. */
function keepInView(field: HTMLElement | null): (() => void) | undefined {
  const list = field?.closest(".message-list");
  if (!field || !list || typeof ResizeObserver === "undefined") return undefined;
  let height = list.clientHeight;
  let frame = 0;
  const showField = (): void => {
    if (document.activeElement !== field) return;
    field.closest(".message-editor")?.scrollIntoView({ block: "nearest" });
  };
  const observer = new ResizeObserver(() => {
    // The list has to find its own place first.
    if (list.clientHeight < height) frame = requestAnimationFrame(showField);
    height = list.clientHeight;
  });
  observer.observe(list);
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
}
