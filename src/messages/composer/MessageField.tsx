import { useEffect, useRef } from "react";
import type { ComponentProps, KeyboardEvent, ReactNode, RefObject } from "react";
import { useStore } from "zustand";
import { GrowingField } from "../../ui/GrowingField";
import { composesWord } from "../../ui/composesWord";
import { useChat } from "../chatContext";
import { writeOn } from "../writeOn";

/** Something that completes what is being typed. It takes keys before the field does. */
interface FieldMenu {
  readonly fieldRef: RefObject<HTMLTextAreaElement | null>;
  readonly takeKey: (event: KeyboardEvent) => boolean;
  readonly noteEdit: () => void;
  readonly noteBlur: () => void;
  readonly fieldProps: Omit<ComponentProps<"textarea">, "value">;
}

interface Props {
  menu?: FieldMenu;
  /** Stands over the field. */
  children?: ReactNode;
}

/** The composer's text: Enter sends it, with Shift it makes a new line. */
export function MessageField({ menu, children }: Props) {
  const ownRef = useRef<HTMLTextAreaElement>(null);
  const fieldRef = menu?.fieldRef ?? ownRef;
  const { kind, composer } = useChat();
  const text = useStore(composer, (state) => state.text);
  const answeredId = useStore(composer, ({ replyTo }) => replyTo?.id);
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  const placeholder = useStore(kind.rights, (rights) => rights.placeholder);
  const { setText, stopTyping, paste, send } = composer.getState();

  // An answer that was begun here earlier takes no focus.
  const notedId = useRef(answeredId);
  useEffect(() => {
    if (answeredId && answeredId !== notedId.current) fieldRef.current?.focus();
    notedId.current = answeredId;
  }, [fieldRef, answeredId]);

  // Whoever has picked an emoji writes on.
  const picks = useStore(composer, (state) => state.picks);
  const notedPicks = useRef(picks);
  useEffect(() => {
    if (picks === notedPicks.current) return;
    notedPicks.current = picks;
    writeOn(fieldRef.current);
  }, [fieldRef, picks]);

  function handleKey(event: KeyboardEvent): void {
    if (composesWord(event.nativeEvent) || menu?.takeKey(event)) return;
    if (event.key === "Enter" && !event.shiftKey) {
      event.preventDefault();
      // Held down since it has chosen a name or an answer, it means that and not the half-written text.
      if (!event.repeat) send();
    }
  }

  return (
    <div className="message-field">
      {children}
      <GrowingField
        ref={fieldRef}
        placeholder={placeholder}
        aria-label={placeholder}
        disabled={!canWrite}
        value={text}
        {...menu?.fieldProps}
        onChange={({ target }) => {
          menu?.noteEdit();
          setText(target.value);
        }}
        onKeyDown={handleKey}
        onPaste={(event) => {
          if (paste(event.clipboardData)) event.preventDefault();
        }}
        onBlur={() => {
          menu?.noteBlur();
          stopTyping();
        }}
      />
    </div>
  );
}
