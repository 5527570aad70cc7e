import { useEffect, useRef } from "react";
import type { KeyboardEvent } from "react";
import { useStore } from "zustand";
import { GrowingField } from "../../ui/GrowingField";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { MentionMenu } from "../../guild/mentions/MentionMenu";
import { useComposerWords } from "../../guild/channel/useComposerWords";
import { useMentionMenu } from "../../guild/mentions/useMentionMenu";

/** The composer's text: Enter sends it, with Shift it makes a new line. */
export function MessageField() {
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  const { composer, gates } = useGuildPage();
  const text = useStore(composer, (state) => state.text);
  const replyTo = useStore(composer, (state) => state.replyTo);
  const canSend = useStore(gates, ({ canSendMessages }) => canSendMessages);
  const { placeholder } = useComposerWords();
  const menu = useMentionMenu(fieldRef, text);
  const { setText, stopTyping, paste, send } = composer.getState();

  useEffect(() => {
    if (replyTo) fieldRef.current?.focus();
  }, [replyTo]);

  function handleKey(event: KeyboardEvent): void {
    if (event.nativeEvent.isComposing || menu.takeKey(event)) return;
    if (event.key === "Enter" && !event.shiftKey) {
      event.preventDefault();
      send();
    }
  }

  return (
    <div className="message-field">
      <MentionMenu {...menu} />
      <GrowingField
        ref={fieldRef}
        placeholder={placeholder}
        aria-label={placeholder}
        disabled={!canSend}
        value={text}
        {...menu.fieldProps}
        onChange={({ target }) => {
          menu.noteEdit();
          setText(target.value);
        }}
        onKeyDown={handleKey}
        onPaste={(event) => {
          if (paste(event.clipboardData)) event.preventDefault();
        }}
        onBlur={() => {
          menu.noteBlur();
          stopTyping();
        }}
      />
    </div>
  );
}
