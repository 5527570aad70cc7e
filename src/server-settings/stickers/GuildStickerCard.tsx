/*
 * Shows one sticker of the guild with its emoji and pack, and lets those with the right delete it.
 * Deleting takes two presses: the bin opens a question, and its confirming button calls remove on
 * the shared sticker form. Progress comes back through the shared steps, and once the service has
 * deleted the sticker, the list drops it and this card goes with it.
 */
import { Trash2 } from "lucide-react";
import { useStore } from "zustand";
import { getStickerDisplayEmoji } from "../../core/api/stickerSearch";
import type { Sticker } from "../../core/records";
import { BlobImage } from "../../ui/BlobImage";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { showWhole, usePopup } from "../../ui/usePopup";
import { useRights, useServerSettings } from "../serverSettings";

export function GuildStickerCard({ sticker }: { sticker: Sticker }) {
  const { url, name, packName } = sticker;
  // Hides the button only; remove checks the right again when it is called, as it may have changed
  // since.
  const canManage = useRights((rights) => rights.canManageStickers);
  return (
    <li ref={leaveFocusAround} className="server-sticker">
      <BlobImage url={url} alt={name ?? ""} />
      {canManage && <Deletion sticker={sticker} />}
      <p className="server-sticker-words">
        <span>{getStickerDisplayEmoji(sticker)}</span>
        {packName && <span className="caption truncate">{packName}</span>}
      </p>
    </li>
  );
}

/** Any press beside the question takes it back. */
function Deletion({ sticker }: { sticker: Sticker }) {
  const { form, steps } = useServerSettings().stickers;
  // The key must be spelt as remove spells it, or the button would never look busy. Being made
  // from the id, it leaves the other cards alone.
  const isBusy = useStore(steps, ({ running }) => running.has(`sticker ${sticker.id}`));
  const { isOpen, close, areaRef, opener } = usePopup();
  return (
    <div ref={areaRef} className={`server-sticker-deletion ${isOpen ? "is-open" : ""}`}>
      <IconButton
        {...opener}
        icon={Trash2}
        label="Удалить"
        aria-label={`Удалить: ${getStickerDisplayEmoji(sticker)}`}
        className="is-danger"
        aria-busy={isBusy}
      />
      {isOpen && (
        <div className="server-sticker-question" ref={showWhole}>
          <p>Удалить стикер?</p>
          <button type="button" className="btn-ghost btn-small" onClick={close}>
            Отмена
          </button>
          <button
            type="button"
            className="btn-danger btn-small"
            onClick={() => {
              // The question goes at once, so it can't be confirmed twice; the wait then shows on
              // the bin, and a refusal in the tab's outcome line.
              close();
              void form.getState().remove(sticker.id);
            }}
          >
            Удалить
          </button>
        </div>
      )}
    </div>
  );
}
