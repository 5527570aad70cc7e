import { useEffect, useRef, useState } from "react";
import type { PointerEvent } from "react";
import { Smile } from "lucide-react";
import { useStore } from "zustand";
import { useAuth } from "../../core/session/AuthProvider";
import { IconButton } from "../../ui/IconButton";
import { useEscape } from "../../ui/overlay";
import { quickEmojis } from "../picker/emojiCatalog";
import { EmojiGrid } from "../picker/EmojiGrid";
import { pickerRecentsOf } from "../picker/pickerRecents";
import { useChat } from "../chatContext";

/** Long enough to cross the gap between the button and its strip. */
const CLOSE_DELAY_MS = 120;

/** Opens the picker; under the pointer it offers the likeliest emojis at once. */
export function EmojiButton() {
  const { kind, composer } = useChat();
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  const isPickerOpen = useStore(composer, ({ pickerTab }) => pickerTab !== null);
  const [isPointed, setPointed] = useState(false);
  const timer = useRef(0);
  useEffect(() => () => window.clearTimeout(timer.current), []);
  const buttonRef = usePickerFocus(isPickerOpen);
  useEscape(isPickerOpen, () => composer.getState().openPickerTab(null));

  function enter({ pointerType }: PointerEvent): void {
    window.clearTimeout(timer.current);
    // A finger that meets the button presses it.
    if (pointerType !== "touch") setPointed(true);
  }
  function leave(): void {
    window.clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setPointed(false), CLOSE_DELAY_MS);
  }

  return (
    <div className="emoji-button" onPointerEnter={enter} onPointerLeave={leave}>
      {isPointed && canWrite && !isPickerOpen && <QuickEmojis />}
      <IconButton
        ref={buttonRef}
        icon={Smile}
        size={20}
        label="Эмодзи / Стикеры"
        className={isPickerOpen ? "is-active" : ""}
        aria-expanded={isPickerOpen}
        disabled={!canWrite}
        onClick={() => {
          setPointed(false);
          composer.getState().togglePicker();
        }}
      />
    </div>
  );
}

/** When the picker closes around the keyboard, it goes on from where it was: in the text, or on this button. */
function usePickerFocus(isPickerOpen: boolean) {
  const buttonRef = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isPickerOpen) return undefined;
    const button = buttonRef.current;
    const before = document.activeElement;
    return () => {
      const { activeElement, body } = document;
      if (activeElement !== body && !activeElement?.closest("[inert]")) return;
      const next = before instanceof HTMLElement && before !== body ? before : button;
      next?.focus({ preventScroll: true });
    };
  }, [isPickerOpen]);
  return buttonRef;
}

function QuickEmojis() {
  const { composer } = useChat();
  const userId = useAuth((auth) => auth.user?.id);
  // A pick puts its emoji in front; the others don't move under the pointer.
  const [emojis] = useState(() => quickEmojis(pickerRecentsOf(userId).getState().recentEmojis));
  return (
    <div className="quick-emojis">
      <EmojiGrid emojis={emojis} label="Эмодзи" onPick={composer.getState().addEmoji} />
    </div>
  );
}
