/*
 * Draws the form that uploads a sticker: pack, name and picture. All three are kept in the
 * stickers store and changed through setUpload, which also sees to it that the chosen pack is one
 * of the list. submitSticker sends them, and while it runs a link appears that ends the upload;
 * the fields then stay filled for another try.
 */
import { ImagePlus } from "lucide-react";
import { useStore } from "zustand";
import { FileButton } from "../../ui/forms/FileButton";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useAdminPanel } from "../panel/adminPanelContext";

export function StickerUpload() {
  const { upload, packs, running, setUpload, submitSticker, takeBackSticker } = useStore(
    useAdminPanel().stickers,
  );
  // The packs come from a nested store, and the subscription above doesn't notice when that one
  // changes.
  const choice = useStore(packs, ({ value }) => value);
  // Without packs the select is disabled and its blank option asks for a pack to be created. The
  // submit button needs a pack, a file and a name that is more than spaces.
  const hasPacks = choice.length > 0;
  const { pack, name, file } = upload;
  return (
    <SettingsCard title="Загрузить стикер">
      <Form busy={running.has("upload")} onSubmit={submitSticker}>
        <label className="field">
          Стикер-пак
          <select
            value={pack}
            disabled={!hasPacks}
            onChange={({ target }) => setUpload({ pack: target.value })}
          >
            <option value="">{hasPacks ? "Выберите пак" : "Создайте пак"}</option>
            {choice.map((one) => (
              <option key={one.name} value={one.name}>
                {one.name}
              </option>
            ))}
          </select>
        </label>
        <TextField
          name="sticker"
          label="Название стикера"
          placeholder="Например: Привет"
          value={name}
          onText={(text) => setUpload({ name: text })}
        />
        <div className="admin-line">
          <FileButton
            accept="image/*"
            className="btn-ghost admin-file"
            onFile={(chosen) => setUpload({ file: chosen })}
          >
            <ImagePlus aria-hidden size={18} strokeWidth={1.75} />
            <span className="truncate">{file ? `Выбрано: ${file.name}` : "Выбрать файл"}</span>
          </FileButton>
          <SubmitButton disabled={!pack || !name.trim() || !file}>Добавить</SubmitButton>
          {running.has("upload") && (
            <button type="button" className="btn-link" onClick={takeBackSticker}>
              Отменить загрузку
            </button>
          )}
        </div>
      </Form>
    </SettingsCard>
  );
}
