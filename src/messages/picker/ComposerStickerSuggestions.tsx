/*
 * Shows the stickers it is given as a row of buttons, which the mouse wheel scrolls sideways, and
 * hands the pressed one to its parent.
 */
import type { Sticker } from "../../core/records";
import { wheelSideways } from "../../ui/wheelSideways";
import { StickerButton } from "./StickerButton";
import "./ComposerStickerSuggestions.css";

interface Props {
  stickerSuggestions: readonly Sticker[];
  onSelectSticker: (sticker: Sticker) => void;
}

/** Above a composer: the stickers for the emoji that the text ends with. */
export function ComposerStickerSuggestions({ stickerSuggestions, onSelectSticker }: Props) {
  // Without suggestions there is no element at all, so no empty strip stands above the composer.
  if (stickerSuggestions.length === 0) {
    return null;
  }
  return (
    <div ref={wheelSideways} className="composer-sticker-suggestions">
      {stickerSuggestions.map((sticker) => (
        <StickerButton key={sticker.id} sticker={sticker} onSelect={onSelectSticker} />
      ))}
    </div>
  );
}
