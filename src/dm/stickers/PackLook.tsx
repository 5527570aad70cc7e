/*
 * The heading that own and added packs share, with the caller's buttons after the preview button.
 * The preview is not opened from here directly: the pack's slug goes into the address, and whoever
 * reads the address shows it.
 */
import type { ReactNode } from "react";
import { useSearchParams } from "react-router";
import type { StickerPack } from "../../core/records";

interface Props {
  pack: StickerPack;
  /**
   * A short label beside the name; null draws none.
   */
  mark: string | null;
  /** What can be done with the pack, after the preview. */
  children: ReactNode;
}

/** A pack's name, its size and its buttons. */
export function PackLook({ pack: { name, shareSlug, stickers }, mark, children }: Props) {
  const [query, setQuery] = useSearchParams();
  // The present query is extended, so its other parameters stay. This is a new step in the
  // history, and going back leaves the preview.
  function open(): void {
    query.set("view", "stickers");
    query.set("pack", shareSlug ?? "");
    setQuery(query);
  }
  return (
    <header className="dm-pack-head">
      <div className="grow">
        <h3>
          <span className="truncate">{name}</span>
          {mark && <span className="dm-count">{mark}</span>}
        </h3>
        <p className="caption tabular">{stickers.length} стикеров</p>
      </div>
      <div className="dm-pack-actions">
        {shareSlug && (
          <button type="button" className="btn-ghost btn-small" onClick={open}>
            Просмотр
          </button>
        )}
        {children}
      </div>
    </header>
  );
}
