/*
 * Draws a sticker in two layers: the face, which is picture and emoji, and a button around it that
 * names the pack in its tooltip and reports the press.
 */
import { getStickerDisplayEmoji } from "../../core/api/stickerSearch";
import type { Sticker } from "../../core/records";
import { BlobImage } from "../../ui/BlobImage";
import { packNameOf } from "./stickerLists";
import "./StickerButton.css";

interface Props {
  sticker: Sticker;
  onSelect: (sticker: Sticker) => void;
}

/** A sticker to send, with the emoji that calls it up while typing. */
export function StickerButton({ sticker, onSelect }: Props) {
  return (
    <button
      type="button"
      className="sticker-button"
      title={`${packNameOf(sticker)} • ${getStickerDisplayEmoji(sticker)}`}
      onClick={() => onSelect(sticker)}
    >
      <StickerFace sticker={sticker} />
    </button>
  );
}

/**
 * Separate from the button because the preview of a pack shows the same face where nothing can be
 * pressed. An empty name falls back to "Sticker" as the text for the picture.
 */
export function StickerFace({ sticker }: Pick<Props, "sticker">) {
  return (
    <>
      <BlobImage className="sticker-picture" url={sticker.url} alt={sticker.name || "Sticker"} />
      <span className="sticker-emoji">{getStickerDisplayEmoji(sticker)}</span>
    </>
  );
}
