/*
 * Shows one pack: a heading with its actions, or the rename field in its place, and below it the
 * cards of its stickers. Which pack is being renamed is kept in the shared stickers store under
 * the pack's present name, so opening the field in one section closes it in another. Typing goes
 * to the store, and renamePack reads it from there.
 */
import { useSlice } from "../../core/useSlice";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { Renaming } from "./Renaming";
import { StickerCard } from "./StickerCard";
import { NO_PACK } from "./packEntries";
import type { PackEntry } from "./packEntries";

/** A pack with its stickers. */
export function PackSection({ entry }: { entry: PackEntry }) {
  const store = useAdminPanel().stickers;
  const { name, stickers } = entry;
  // Null for each section but the one whose name is the key, so typing a new name concerns that
  // section alone.
  const edited = useSlice(store, ({ pack }) => (pack?.key === name ? pack : null));
  // The key must be spelled as renamePack and deletePack spell it in the store: renaming and
  // deleting a pack share it, so either one makes both busy.
  const busy = useSlice(store, ({ running }) => running.has(`pack ${name}`));
  const { renamePack, deletePack } = store.getState();
  return (
    <section className="admin-pack" aria-label={name}>
      {edited ? (
        <Renaming
          label="Новое название пака"
          name={edited.name}
          busy={busy}
          onType={(typed) => store.setState({ pack: { key: name, name: typed } })}
          onSave={renamePack}
          onCancel={() => store.setState({ pack: null })}
        />
      ) : (
        <header className="admin-card-head">
          <h4 className="truncate">{name}</h4>
          {name !== NO_PACK && (
            <>
              <button
                type="button"
                className="btn-ghost btn-small"
                onClick={() => store.setState({ pack: { key: name, name } })}
              >
                Переименовать
              </button>
              <button
                type="button"
                className="btn-danger btn-small"
                {...pressOnce(() => void deletePack(name), busy)}
              >
                Удалить пак
              </button>
            </>
          )}
        </header>
      )}
      {stickers.length > 0 ? (
        <ul className="admin-stickers">
          {stickers.map((sticker) => (
            <StickerCard key={sticker.id} sticker={sticker} />
          ))}
        </ul>
      ) : (
        <p className="caption">Пак пока пуст.</p>
      )}
    </section>
  );
}
