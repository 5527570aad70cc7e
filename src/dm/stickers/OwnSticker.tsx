/*
 * One cell of an own pack's grid: the image, its emoji or an editor for it, and the buttons for
 * editing and deletion. The edit lives in the work store under the sticker's id, so opening one
 * sticker's editor closes that of another. Deletion only puts a question into the store; the
 * dialog that reads it does the rest.
 */
import { useStore } from "zustand";
import { getStickerDisplayEmoji } from "../../core/api/stickerSearch";
import type { Sticker, StickerPack } from "../../core/records";
import { BlobImage } from "../../ui/BlobImage";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { takeFocus } from "../../ui/usePopup";
import type { StickerCollection } from "./stickerCollection";

interface Props {
  sticker: Sticker;
  pack: StickerPack;
  collection: StickerCollection;
}

export function OwnSticker({ sticker, pack, collection: { work } }: Props) {
  const { emoji: edited, busy, ask, saveEmoji } = useStore(work);
  const { id, url, name, packName } = sticker;
  // This is also what the editor starts with when it opens.
  const emoji = getStickerDisplayEmoji(sticker);
  const isEdited = edited?.of === id;
  // Opens the editor and takes each keystroke. Every call makes a new object, and saveEmoji relies
  // on that: it closes the editor only if the object is still the one it sent, so what is typed
  // during a save is kept.
  const edit = (text: string): void => work.setState({ emoji: { of: id, text } });
  return (
    <li className="dm-sticker">
      <BlobImage url={url} alt={name || "Sticker"} />
      {isEdited ? (
        <Form className="dm-emoji-editor" busy={busy} onSubmit={saveEmoji}>
          <input
            ref={takeFocus}
            placeholder="Emoji"
            aria-label="Emoji"
            value={edited.text}
            onChange={({ target }) => edit(target.value)}
          />
          <SubmitButton className="btn btn-small">OK</SubmitButton>
        </Form>
      ) : (
        <p className="dm-sticker-words">
          <span>{emoji}</span>
          <span className="caption truncate">{packName || pack.name}</span>
        </p>
      )}
      <div className="dm-sticker-actions">
        <button
          type="button"
          className="btn-ghost btn-small"
          aria-expanded={isEdited}
          onClick={() => (isEdited ? work.setState({ emoji: null }) : edit(emoji))}
        >
          Emoji
        </button>
        <button
          type="button"
          className="btn-ghost btn-small dm-deletion"
          disabled={busy}
          onClick={() => ask({ sticker })}
        >
          Удалить
        </button>
      </div>
    </li>
  );
}
