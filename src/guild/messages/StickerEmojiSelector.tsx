/*
 * A button shows the chosen emoji and opens a grid below it. The value belongs to the parent: a
 * pick goes out through onChange, and only the open state is kept here. While the grid is open,
 * listeners on the document close it on a press outside or on Escape.
 */
import { useEffect, useRef, useState } from "react";
import { EMOJI_CATALOG } from "./emojiCatalog";
import { EmojiGrid } from "./EmojiGrid";
import "./StickerEmojiSelector.css";

interface Props {
  value: string;
  onChange: (emoji: string) => void;
  disabled?: boolean;
  placeholder?: string;
}

/** The field of a sticker's form in which its emoji is chosen. */
export function StickerEmojiSelector({
  value,
  onChange,
  disabled = false,
  placeholder = "Emoji для стикера",
}: Props) {
  const areaRef = useRef<HTMLDivElement>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [wantsOpen, setOpen] = useState(false);
  // Disabling the field hides the grid at once, whatever was wanted before.
  const isOpen = wantsOpen && !disabled;

  useEffect(() => {
    if (!isOpen) {
      return undefined;
    }
    const closeOutside = ({ target }: MouseEvent): void => {
      // The area includes the button. Otherwise a press on it would close the grid here, and the
      // click that follows would open it again.
      if (!areaRef.current?.contains(target as Node)) setOpen(false);
    };
    const closeOnEscape = (event: KeyboardEvent): void => {
      if (event.key === "Escape") {
        event.preventDefault();
        setOpen(false);
        // The focused element may vanish with the grid, so the focus returns to the button.
        buttonRef.current?.focus();
      }
    };
    document.addEventListener("mousedown", closeOutside);
    // Ahead of a dialog around the form, which Escape would close too.
    document.addEventListener("keydown", closeOnEscape, true);
    return () => {
      document.removeEventListener("mousedown", closeOutside);
      // The capture flag has to match the one given on adding, or the listener would stay.
      document.removeEventListener("keydown", closeOnEscape, true);
    };
  }, [isOpen]);

  function pick(emoji: string): void {
    onChange(emoji);
    setOpen(false);
    // The picked button is unmounted together with the grid, which would lose the keyboard user's
    // place.
    buttonRef.current?.focus();
  }

  return (
    <div ref={areaRef} className="sticker-emoji-selector">
      <button
        ref={buttonRef}
        type="button"
        className="sticker-emoji-field"
        disabled={disabled}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <span className={value ? "sticker-emoji-value" : "muted truncate"}>
          {value || placeholder}
        </span>
        <span aria-hidden>▾</span>
      </button>
      {isOpen && (
        <div className="sticker-emoji-list" ref={showWhole}>
          <EmojiGrid emojis={EMOJI_CATALOG} label={placeholder} value={value} onPick={pick} />
        </div>
      )}
    </div>
  );
}

/** The form may end right below the field. */
function showWhole(list: HTMLElement | null): void {
  // React calls the ref with null when the grid goes; the second check passes over environments
  // without scrollIntoView.
  list?.scrollIntoView?.({ block: "nearest" });
}
