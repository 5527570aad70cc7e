/*
 * Collects a pack, an emoji and an image file for the next sticker and sends them. The choices
 * live in the shared form store and not in this component, so the packs card can change the pack,
 * and a finished upload can clear the file and emoji. Whether an upload is running is read from
 * the shared steps; while it is, a button to take it back appears. The chosen file is previewed
 * from memory before anything is sent.
 */
import { ImagePlus, Upload } from "lucide-react";
import { useCallback } from "react";
import { useStore } from "zustand";
import { chosenPack } from "../../core/stickerPacks";
import { StickerEmojiSelector } from "../../messages/picker/StickerEmojiSelector";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { FileButton } from "../../ui/forms/FileButton";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { knownCount } from "../knownCount";
import { useCapabilities, useRights, useServerSettings } from "../serverSettings";
import { describeStickerFile } from "./stickerFile";

/**
 * Shown as the limit when the capabilities give none or 0, so the count never reads "of 0". It
 * limits nothing by itself.
 */
const FEWEST_STICKERS = 50;

export function UploadCard() {
  // The form is renamed to store here because the name form is used below for its current state.
  const { form: store, packs: packList, stickers, steps } = useServerSettings().stickers;
  const form = useStore(store);
  const packs = useStore(packList, (reading) => reading.value);
  // True only for a count known to be zero. The list itself is also empty before it is read, when
  // advice to create a pack would be premature.
  const hasNoPacks = useStore(packList, knownCount) === 0;
  const used = useStore(stickers, knownCount);
  const { stickerLimit } = useCapabilities();
  // The key that upload runs under in the shelf; the two must stay the same.
  const isUploading = useStore(steps, ({ running }) => running.has("upload"));
  const canManage = useRights((rights) => rights.canManageStickers);
  // Here an unread list counts like an empty one: without a pack to choose there is nothing to
  // fill in, whatever the reason.
  const disabled = !canManage || packs.length === 0;
  // This resolved name, not form.pack, is handed to upload, so what is sent is what the field
  // shows. An empty one matches the first option and keeps the submit button disabled.
  const pack = chosenPack(packs, form.pack);
  return (
    <SettingsCard
      title={
        isUploading ? (
          <LoadingIndicator inline size="sm" label="Загрузка стикера" />
        ) : (
          "Загрузить стикер"
        )
      }
      note="Добавьте стикер в коллекцию сервера."
      aside={`Использовано ${used} / ${stickerLimit || FEWEST_STICKERS}`}
    >
      <Form busy={isUploading} onSubmit={() => form.upload(pack)}>
        <div className="server-upload">
          <ChoiceField
            label="Стикер-пак"
            options={[
              { key: "", label: "Выберите стикер-пак" },
              ...packs.map(({ name }) => ({ key: name, label: name })),
            ]}
            value={pack}
            disabled={disabled}
            hint={hasNoPacks && "Сначала создайте стикер-пак, затем выберите его для загрузки."}
            onChoose={(name) => store.setState({ pack: name })}
          />
          <div className="field">
            Emoji для стикера
            <StickerEmojiSelector
              value={form.emoji}
              disabled={disabled}
              onChange={(emoji) => store.setState({ emoji })}
            />
          </div>
          <div className="server-upload-file">
            <FileButton
              accept="image/*"
              disabled={disabled}
              onFile={(file) => store.setState({ file })}
            >
              <ImagePlus aria-hidden size={18} strokeWidth={1.75} />
              Выбрать файл
            </FileButton>
            <span className="caption truncate">
              {form.file?.name ?? "Выберите файл для загрузки"}
            </span>
          </div>
          <SubmitButton disabled={disabled || !pack.trim() || !form.emoji.trim() || !form.file}>
            <Upload aria-hidden size={18} strokeWidth={1.75} />
            {isUploading ? "Загрузка..." : "Загрузить стикер"}
          </SubmitButton>
          {isUploading && (
            <button type="button" className="btn-ghost" onClick={form.takeBack}>
              Отменить
            </button>
          )}
          <Preview file={form.file} />
        </div>
      </Form>
    </SettingsCard>
  );
}

/**
 * The figure stays in place without a file and shows a placeholder; the caption with format and
 * size is then empty.
 */
function Preview({ file }: { file: File | null }) {
  return (
    <figure className="server-upload-preview">
      {file ? (
        <FilePicture file={file} />
      ) : (
        <div>
          <ImagePlus aria-hidden size={24} strokeWidth={1.75} />
          Предпросмотр стикера
        </div>
      )}
      <figcaption className="caption tabular">{file && describeStickerFile(file)}</figcaption>
    </figure>
  );
}

function FilePicture({ file }: { file: File }) {
  // React calls a ref again whenever the function is a new one. Tied to the file, it keeps its
  // address through typing and other renders, and changes only with another file.
  const show = useCallback(
    (image: HTMLImageElement) => {
      // The address is made once the image element exists, so each one created has an element
      // whose removal will release it.
      const address = URL.createObjectURL(file);
      image.src = address;
      // React runs this when the image goes away or the file changes. Without it the browser would
      // hold on to every previewed file until the page is closed.
      return () => URL.revokeObjectURL(address);
    },
    [file],
  );
  return <img ref={show} alt="Предпросмотр" />;
}
