/*
 * A form that gathers an emoji, one of the user's own packs and an image, and sends them as a new
 * sticker. Each control writes its part into newSticker in the work store, and addSticker reads
 * all three from there. The list of packs comes from the packs store, and with no own pack the
 * controls are disabled.
 */
import { ImagePlus } from "lucide-react";
import { useStore } from "zustand";
import { chosenPack } from "../../core/stickerPacks";
import { StickerEmojiSelector } from "../../messages/picker/StickerEmojiSelector";
import { FileButton } from "../../ui/forms/FileButton";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { HomeCard } from "../sections/HomeCard";
import { ownPacks } from "./stickerCollection";
import type { StickerCollection } from "./stickerCollection";

export function NewStickerCard({ collection: { work, packs } }: { collection: StickerCollection }) {
  // isUploading is apart from busy, which other jobs set too: the button that takes an upload back
  // must show for an upload alone.
  const { newSticker, busy, isUploading, chooseForSticker, addSticker, takeBackSticker } =
    useStore(work);
  // loading and error hold back the hint to create a pack first, since an empty list proves
  // nothing until a read has succeeded.
  const { value, loading, error } = useStore(packs);
  const own = ownPacks(value);
  // The same call as in addSticker, so the pack shown here is the one that the sticker goes into.
  const pack = chosenPack(own, newSticker.pack);
  const { emoji, file } = newSticker;
  return (
    <HomeCard title="Добавить стикер в свой пак">
      <Form busy={busy} onSubmit={addSticker}>
        <StickerEmojiSelector
          value={emoji}
          disabled={busy || own.length === 0}
          onChange={(chosen) => chooseForSticker({ emoji: chosen })}
        />
        <select
          aria-label="Стикер-пак"
          value={pack}
          disabled={own.length === 0}
          onChange={({ target }) => chooseForSticker({ pack: target.value })}
        >
          <option value="">Выберите свой пак</option>
          {own.map(({ id, name }) => (
            <option key={id} value={name}>
              {name}
            </option>
          ))}
        </select>
        <div className="dm-line">
          <FileButton
            accept="image/*"
            className="btn-ghost dm-file"
            disabled={own.length === 0}
            onFile={(chosen) => chooseForSticker({ file: chosen })}
          >
            <ImagePlus aria-hidden size={18} strokeWidth={1.75} />
            <span className="truncate">{file?.name ?? "Выбрать файл"}</span>
          </FileButton>
          <SubmitButton disabled={!pack || !emoji || !file}>Добавить</SubmitButton>
        </div>
        {isUploading && (
          <button type="button" className="btn-link" onClick={takeBackSticker}>
            Отменить загрузку
          </button>
        )}
        {own.length === 0 && !loading && !error && (
          <p className="caption">
            Сначала создайте свой стикер-пак, затем выбирайте его для загрузки.
          </p>
        )}
      </Form>
    </HomeCard>
  );
}
