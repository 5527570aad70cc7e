/*
 * Shows a pack made by somebody else as a heading, a few sample stickers and one button that takes
 * it out of the collection. The pack comes in as a prop; the work store gives only the busy flag
 * and the removal itself.
 */
import { useStore } from "zustand";
import type { StickerPack } from "../../core/records";
import { StickerFace } from "../../messages/picker/StickerButton";
import { pressOnce } from "../../ui/pressOnce";
import { PackLook } from "./PackLook";
import type { StickerCollection } from "./stickerCollection";

/**
 * A pack of 30 shows its first eight stickers, a pack of three shows all three.
 */
const SHOWN_STICKERS = 8;

interface Props {
  pack: StickerPack;
  collection: StickerCollection;
}

/** Somebody else's pack, which the user sends stickers from. */
export function AddedPack({ pack, collection: { work } }: Props) {
  const { busy, removePack } = useStore(work);
  // Removal is sent by slug, so a missing or blank one leaves the button out.
  const shareSlug = pack.shareSlug?.trim();
  return (
    <section className="dm-pack" aria-label={pack.name}>
      <PackLook pack={pack} mark="installed">
        {shareSlug && (
          <button
            type="button"
            className="btn-ghost btn-small"
            {...pressOnce(() => void removePack(shareSlug), busy)}
          >
            Убрать
          </button>
        )}
      </PackLook>
      <ul className="dm-samples">
        {pack.stickers.slice(0, SHOWN_STICKERS).map((sticker) => (
          <li key={sticker.id} className="sticker-card">
            <StickerFace sticker={sticker} />
          </li>
        ))}
      </ul>
    </section>
  );
}
