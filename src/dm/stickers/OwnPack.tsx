/*
 * Draws one pack of the user's own: a heading or, while it is being renamed, a name editor, and
 * below it the grid of stickers. Which of the two is shown hangs on packName in the work store,
 * not on local state. The heading's button fills packName, the editor changes its text, and
 * renamePack or the cancel button sets it back to null.
 */
import { useStore } from "zustand";
import { buildStickerPackShareLink } from "../../core/api/stickerSearch";
import type { StickerPack } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { copyTextToClipboard } from "../../ui/copyTextToClipboard";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { takeFocus } from "../../ui/usePopup";
import { OwnSticker } from "./OwnSticker";
import { PackLook } from "./PackLook";
import type { StickerCollection } from "./stickerCollection";

interface Props {
  pack: StickerPack;
  collection: StickerCollection;
}

/** A pack of the user's own, with all its stickers and what can be changed in them. */
export function OwnPack({ pack, collection }: Props) {
  const { name, stickers } = pack;
  // The edit is tied to the pack by its name, so renamePack has to move "of" along whenever it
  // changes the name. Starting on another pack replaces packName, which closes this editor and
  // drops its text.
  const isNamed = useSlice(collection.work, ({ packName }) => packName?.of === name);
  return (
    <section className="dm-pack" aria-label={name}>
      {isNamed ? <NameEditor collection={collection} /> : <Head {...{ pack, collection }} />}
      {stickers.length === 0 && <p className="caption">В паке пока нет стикеров.</p>}
      <ul className="dm-sticker-grid">
        {stickers.map((sticker) => (
          <OwnSticker key={sticker.id} {...{ sticker, pack, collection }} />
        ))}
      </ul>
    </section>
  );
}

function Head({ pack, collection: { work } }: Props) {
  const { name, shareSlug } = pack;
  const { busy, say, ask } = useStore(work);
  // Reached only from the button that is drawn when there is a slug.
  async function copyLink(): Promise<void> {
    const isCopied = await copyTextToClipboard(buildStickerPackShareLink(shareSlug));
    // A failure goes through say as well, so it fades like any other note and leaves the error
    // field alone.
    say(isCopied ? "Ссылка на пак скопирована." : "Не удалось скопировать ссылку.");
  }
  return (
    <PackLook pack={pack} mark={shareSlug ? "share" : null}>
      {shareSlug && (
        <button type="button" className="btn-ghost btn-small" onClick={() => void copyLink()}>
          Ссылка
        </button>
      )}
      <button
        type="button"
        className="btn-ghost btn-small"
        onClick={() => work.setState({ packName: { of: name, text: name } })}
      >
        Переименовать
      </button>
      <button
        type="button"
        className="btn-ghost btn-small dm-deletion"
        disabled={busy}
        onClick={() => ask({ pack: name })}
      >
        Удалить
      </button>
    </PackLook>
  );
}

/**
 * A blank or unchanged name is not held back here: renamePack takes it as a cancel and closes the
 * editor without a request.
 */
function NameEditor({ collection: { work } }: { collection: StickerCollection }) {
  const { packName, busy, renamePack } = useStore(work);
  // The editor reads the store by itself, so it has to bear a null when the edit ends.
  if (!packName) return null;
  return (
    <Form className="dm-line" busy={busy} onSubmit={renamePack}>
      <input
        ref={takeFocus}
        aria-label="Новое название"
        value={packName.text}
        onChange={({ target }) => work.setState({ packName: { ...packName, text: target.value } })}
      />
      <SubmitButton>Сохранить</SubmitButton>
      <button type="button" className="btn-ghost" onClick={() => work.setState({ packName: null })}>
        Отмена
      </button>
    </Form>
  );
}
