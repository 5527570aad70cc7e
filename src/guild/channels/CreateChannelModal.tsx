/*
 * Draws the dialog that creates a channel inside one category. Name, type, busy flag and error
 * come from the guild's form store, while the category comes from the props and joins them on
 * submit. The guild store is watched as well: it decides which types are offered and whether the
 * category still exists.
 */
import { useEffect } from "react";
import { useStore } from "zustand";
import type { Channel, Id } from "../../core/records";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { takeFocus } from "../../ui/usePopup";
import { useGuildPage } from "../page/guildPageContext";

/**
 * The order matters: a guild without isPro is offered the first two by slice(0, 2), so "post" has
 * to stay last.
 */
const TYPES = [
  { key: "text", label: "Текстовый" },
  { key: "voice", label: "Голосовой" },
  { key: "post", label: "Обсуждения" },
] as const;

interface Props {
  guildId: Id;
  /** In which the channel will stand. */
  categoryId: Id;
  onCreated: (channel: Channel) => void;
  onClose: () => void;
}

export function CreateChannelModal({ guildId, categoryId, onCreated, onClose }: Props) {
  const { guild, creationForms } = useGuildPage();
  const form = creationForms(guildId).channel;
  const { name, type, busy, error, create } = useStore(form);
  // The cleanup runs when the dialog goes away, or when another form takes this one's place. The
  // next opening starts with a text channel again, while the typed name is left in the store.
  useEffect(() => () => form.setState({ type: "text" }), [form]);
  // Comparing with true gives a plain false while the guild is still null, so the third type stays
  // hidden until the guild is known.
  const isPro = useStore(guild, (state) => state.guild?.isPro === true);
  // Somebody may delete it meanwhile.
  const isCategoryThere = useStore(guild, ({ categories }) =>
    categories.some(({ id }) => id === categoryId),
  );

  async function submit(): Promise<void> {
    // The category is handed over at this moment and is not part of the form, so a name typed
    // under one category can be used in another.
    const channel = await create(categoryId);
    if (channel) onCreated(channel);
  }

  return (
    <Modal title="Создать канал" onClose={onClose} closeOnPress={false}>
      <p className="muted">
        Каналы создаются внутри категории. Выберите категорию в левом меню сервера, затем нажмите +.
      </p>
      <Form busy={busy} error={error} onSubmit={submit}>
        <TextField
          ref={takeFocus}
          label="Название"
          name="name"
          placeholder="Название канала"
          autoComplete="off"
          value={name}
          onText={(text) => form.setState({ name: text, error: null })}
        />
        <ChoiceField
          label="Тип"
          options={isPro ? TYPES : TYPES.slice(0, 2)}
          value={type}
          onChoose={(chosen) => form.setState({ type: chosen, error: null })}
        />
        {!isCategoryThere && <p className="caption">Сначала выберите категорию.</p>}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton disabled={!isCategoryThere}>
            {busy ? "Создание..." : "Создать"}
          </SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
