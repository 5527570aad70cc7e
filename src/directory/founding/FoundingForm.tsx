/*
 * Draws the form in which a guild gets its name, its description and, for a community, its
 * pictures. It keeps no state of its own: fields show the founding store's values and write back
 * through its setters. Submitting calls the store's `found`, whose progress and refusal come back
 * as `busy` and `error`.
 */
import { ArrowLeft } from "lucide-react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { GUILD_NAME_MAX_LENGTH } from "../../core/api/textLimits";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextArea } from "../../ui/forms/TextArea";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { PictureField } from "../../ui/PictureField";
import { takeFocus } from "../../ui/usePopup";
import type { Founding, FoundingPicture } from "./guildFounding";

interface Props {
  founding: StoreApi<Founding>;
  onClose: () => void;
}

/** Name, description and, for a community, its pictures. */
export function FoundingForm({ founding, onClose }: Props) {
  // Without a selector the form draws again at every change of the store. `form` gathers the rest,
  // of which only the actions are used here; the pictures are read in `Pictures`.
  const { step, name, description, busy, error, ...form } = useStore(founding);
  // `CreateGroupModal` keeps `choose` and `pro-success` away from this form, so a step other than
  // `pro` means a standard server.
  const isPro = step === "pro";

  const action = isPro ? "Создать PRO сервер" : "Создать";
  // Submitting needs a name of more than blanks: two spaces trim to an empty text and leave the
  // button disabled, while « Сад » enables it.
  return (
    <Modal
      title={isPro ? "Сервер-сообщество" : "Новый сервер"}
      className="founding"
      onClose={onClose}
    >
      <button
        type="button"
        className="btn-ghost btn-small founding-back"
        onClick={() => form.goTo("choose")}
      >
        <ArrowLeft aria-hidden size={18} strokeWidth={1.75} />
        Назад
      </button>
      <Form busy={busy} error={error} onSubmit={form.found}>
        <TextField
          ref={takeFocus}
          label="Название сервера"
          name="name"
          placeholder="Например, Velmora"
          autoComplete="off"
          maxLength={GUILD_NAME_MAX_LENGTH}
          value={name}
          onText={form.setName}
        />
        <label className="field">
          Описание (опционально)
          <TextArea
            rows={3}
            placeholder="Коротко расскажите о сообществе"
            value={description}
            onChange={({ currentTarget }) => form.setDescription(currentTarget.value)}
          />
        </label>
        {isPro && <Pictures founding={founding} />}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton disabled={!name.trim()}>{busy ? "Создаем..." : action}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}

interface PictureChoice {
  /**
   * Also the name of the store's field: `state[key]` reads the picture and `setPicture(key, file)`
   * changes it.
   */
  readonly key: FoundingPicture;
  readonly label: string;
  readonly hint: string;
  readonly shape: "wide" | "round";
}

/**
 * The order here is the order on the page. The sizes in the hints are advice to the user; this
 * component measures no picture.
 */
const PICTURES: readonly PictureChoice[] = [
  {
    key: "background",
    label: "Фоновая картинка",
    hint: "Используется как основа оформления.",
    shape: "wide",
  },
  {
    key: "banner",
    label: "Шапка сервера",
    hint: "Рекомендуемый размер: 1600x400.",
    shape: "wide",
  },
  {
    key: "avatar",
    label: "Аватар сервера",
    hint: "Рекомендуемый размер: 512x512.",
    shape: "round",
  },
];

function Pictures({ founding }: Pick<Props, "founding">) {
  const state = useStore(founding);
  // `void` drops the promise of `setPicture`, so nothing here waits for the file; the picture
  // appears once the store holds its value and the subscription above draws again.
  return PICTURES.map(({ key, label, hint, shape }) => (
    <div key={key} className="field">
      {label}
      <PictureField
        shape={shape}
        value={state[key]}
        alt={label}
        hint={hint}
        emptyText="Перетащите изображение или выберите файл"
        chooseText="Выбрать"
        onFile={(file) => void state.setPicture(key, file)}
      />
    </div>
  ));
}
