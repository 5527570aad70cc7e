/*
 * Draws the dialog in which a category is named and created. What is typed, the busy flag and the
 * error live in the guild's own form store, so the component keeps no state and a closed dialog
 * does not lose the name. Typing writes to that store, submitting calls its create, and the
 * finished category goes to onCreated.
 */
import { useStore } from "zustand";
import type { ChannelCategory, Id } from "../../core/records";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { takeFocus } from "../../ui/usePopup";
import { useGuildPage } from "../page/guildPageContext";

interface Props {
  guildId: Id;
  onCreated: (category: ChannelCategory) => void;
  onClose: () => void;
}

export function CreateCategoryModal({ guildId, onCreated, onClose }: Props) {
  const form = useGuildPage().creationForms(guildId).category;
  const { name, busy, error, create } = useStore(form);

  async function submit(): Promise<void> {
    const category = await create();
    // Null means that nothing was made, for instance because the service refused. The dialog then
    // stays as it is, with the name in the field and the reason in the form's error.
    if (category) onCreated(category);
  }

  return (
    <Modal title="Создать категорию" onClose={onClose}>
      <p className="muted">Категория нужна для группировки каналов на сервере.</p>
      <Form busy={busy} error={error} onSubmit={submit}>
        <TextField
          ref={takeFocus}
          label="Название"
          name="name"
          placeholder="Название категории"
          autoComplete="off"
          value={name}
          onText={(text) => form.setState({ name: text, error: null })}
        />
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton disabled={!name.trim()}>{busy ? "Создание..." : "Создать"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
