/*
 * A button shows the chosen emoji and opens a grid with the whole catalogue; a pick goes to the
 * parent, which owns the value, and closes the list. An empty value shows the placeholder in muted
 * style and marks nothing in the grid.
 */
import { showWhole, usePopup } from "../../ui/usePopup";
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
  const { isOpen, close, areaRef, opener } = usePopup();

  function pick(emoji: string): void {
    onChange(emoji);
    close();
  }

  // The list also depends on `disabled`: a field that is disabled while open hides it at once, so
  // nothing more can be picked.
  return (
    <div ref={areaRef} className="sticker-emoji-selector">
      <button {...opener} className="sticker-emoji-field" disabled={disabled}>
        <span className={value ? "sticker-emoji-value" : "muted truncate"}>
          {value || placeholder}
        </span>
        <span aria-hidden>▾</span>
      </button>
      {isOpen && !disabled && (
        <div className="sticker-emoji-list" ref={showWhole}>
          <EmojiGrid emojis={EMOJI_CATALOG} label={placeholder} value={value} onPick={pick} />
        </div>
      )}
    </div>
  );
}
