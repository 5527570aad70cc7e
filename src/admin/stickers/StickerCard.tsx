/*
 * Shows one sticker with its picture and name, and buttons to rename or delete it. The name being
 * typed is kept in the shared stickers store under the sticker's id, where saveSticker picks it
 * up. The store holds one such entry, so starting on another sticker drops what was typed for the
 * first.
 */
import { Pencil, Trash2 } from "lucide-react";
import type { Sticker } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { BlobImage } from "../../ui/BlobImage";
import { IconButton } from "../../ui/IconButton";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { Renaming } from "./Renaming";

export function StickerCard({ sticker: { id, name, url } }: { sticker: Sticker }) {
  const store = useAdminPanel().stickers;
  const edited = useSlice(store, (state) => (state.sticker?.key === id ? state.sticker : null));
  // Saving and deleting run under this same key in the store, so the delete button is held while
  // either is under way.
  const busy = useSlice(store, ({ running }) => running.has(`sticker ${id}`));
  // Read once without a subscription: the store sets its actions when it is created and doesn't
  // replace them.
  const { saveSticker, deleteSticker } = store.getState();
  return (
    <li className="admin-sticker">
      <BlobImage url={url} alt={name ?? ""} />
      {edited ? (
        <Renaming
          label="Название стикера"
          name={edited.name}
          busy={busy}
          onType={(typed) => store.setState({ sticker: { key: id, name: typed } })}
          onSave={saveSticker}
          onCancel={() => store.setState({ sticker: null })}
        />
      ) : (
        <>
          <b className="truncate">{name}</b>
          <IconButton
            icon={Pencil}
            label="Редактировать"
            onClick={() => store.setState({ sticker: { key: id, name: name ?? "" } })}
          />
          <IconButton
            icon={Trash2}
            label="Удалить"
            className="is-danger"
            {...pressOnce(() => void deleteSticker(id), busy)}
          />
        </>
      )}
    </li>
  );
}
