/*
 * Shows a pack in a modal: a header with name, count and relation to the viewer, then any error,
 * then either a loading note or the actions and stickers. Loading, installing and removing happen
 * in the parent, which passes their progress in as `loading`, `busy` and `error`.
 */
import { useId } from "react";
import { X } from "lucide-react";
import { buildStickerPackShareLink } from "../../core/api/stickerSearch";
import { CopyButton } from "../../ui/CopyButton";
import { IconButton } from "../../ui/IconButton";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { Modal } from "../../ui/Modal";
import { ErrorText } from "../../ui/states/ErrorText";
import { StickerFace } from "./StickerButton";
import type { PreviewedPack } from "./stickerPackPreview";
import "./StickerPackPreviewModal.css";

interface Props {
  open: boolean;
  /**
   * May be null while the modal is open: the title is then a general one and the count is 0.
   */
  pack: PreviewedPack | null;
  loading: boolean;
  busy: boolean;
  error?: string | null;
  onClose: () => void;
  onInstall: () => void;
  /**
   * Called only from the button that `allowUninstall` brings up, so the two belong together.
   */
  onUninstall?: () => void;
  allowUninstall?: boolean;
}

/** All stickers of a pack, with what the viewer can do with it. */
export function StickerPackPreviewModal(props: Props) {
  // Has to stay above the early return: hooks must run in the same order on each render, open or
  // closed.
  const titleId = useId();
  const { open, pack, loading, error, onClose } = props;
  if (!open) {
    return null;
  }
  const stickers = pack?.stickers ?? [];
  return (
    <Modal className="sticker-pack-preview" labelledBy={titleId} onClose={onClose}>
      <header>
        <div className="grow">
          <h2 id={titleId} className="modal-title truncate">
            {pack?.name || "Стикер-пак"}
          </h2>
          <p className="caption">
            {stickers.length} стикеров
            {pack?.isOwned ? " • ваш пак" : pack?.isInstalled && " • добавлен"}
          </p>
        </div>
        <IconButton icon={X} size={20} label="Закрыть" onClick={onClose} />
      </header>
      <ErrorText>{error}</ErrorText>
      {loading ? (
        <LoadingIndicator label="Загружаем стикер-пак..." />
      ) : (
        <>
          <PackActions {...props} />
          {stickers.length > 0 && (
            <ul>
              {stickers.map((sticker) => (
                <li key={sticker.id} className="sticker-card">
                  <StickerFace sticker={sticker} />
                </li>
              ))}
            </ul>
          )}
        </>
      )}
    </Modal>
  );
}

/**
 * Owned packs offer only the link, whether installed or not. Others offer adding when not
 * installed, and removing when installed and `allowUninstall` is set. While `busy`, the button
 * shown is disabled, so a second press starts nothing.
 */
function PackActions({ pack, busy, onInstall, onUninstall, allowUninstall = false }: Props) {
  const shareLink = buildStickerPackShareLink(pack?.shareSlug);
  // No link means no row at all, the buttons for adding and removing included; this also covers a
  // null pack.
  if (!shareLink) {
    return null;
  }
  return (
    <div className="flex wrap gap-8">
      {!pack?.isInstalled && !pack?.isOwned && (
        <button type="button" className="btn" disabled={busy} aria-busy={busy} onClick={onInstall}>
          {busy ? "Добавляем..." : "Добавить пак"}
        </button>
      )}
      {pack?.isInstalled && !pack.isOwned && allowUninstall && (
        <button
          type="button"
          className="btn-ghost"
          disabled={busy}
          aria-busy={busy}
          onClick={onUninstall}
        >
          {busy ? "Удаляем..." : "Убрать пак"}
        </button>
      )}
      <CopyButton text={shareLink} label="Скопировать ссылку" />
    </div>
  );
}
