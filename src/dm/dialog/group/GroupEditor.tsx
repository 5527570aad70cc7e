/*
 * Shows the form for a group's name and rights. What it displays is the group's record with the
 * unsaved edits of the group store laid over it. Each field writes only its own key to those
 * edits, and saving passes the store the dialog's id and whether the user owns it.
 */
import { useStore } from "zustand";
import { isGroupDialogOwner } from "../../../core/dialogs/dialogRights";
import type { Dialog } from "../../../core/records";
import { Form, FormErrorText, SubmitButton } from "../../../ui/forms/Form";
import { TextField } from "../../../ui/forms/TextField";
import { Modal } from "../../../ui/Modal";
import { takeFocus } from "../../../ui/usePopup";
import { useDialogPage } from "../dialogPageContext";
import { useOpenDialog } from "../useOpenDialog";
import { GROUP_RIGHTS, settingsOf } from "./groupSettings";

/** A group's name, and for its owner what the others may do. */
export function GroupEditor({ dialog }: { dialog: Dialog }) {
  const { busy, error, edits, edit, save, close } = useStore(useDialogPage().group);
  const { userId } = useOpenDialog();
  // Besides hiding the checkboxes, this goes along to save, which then sends nothing but the name
  // for anyone who is not the owner.
  const isOwner = isGroupDialogOwner(dialog, userId);
  // Edits win key by key. With edits of { allowClearForAll: true }, that box is ticked while the
  // name still follows the record, even if it changes while the window is open.
  const settings = { ...settingsOf(dialog), ...edits };
  return (
    <Modal title="Название группового чата" onClose={close}>
      <Form {...{ busy, error }} onSubmit={() => save(dialog.id, isOwner)}>
        <TextField
          ref={takeFocus}
          label="Новое название"
          name="name"
          placeholder="Введите название"
          autoComplete="off"
          value={settings.name}
          onText={(name) => edit({ name })}
        />
        {isOwner && (
          <div>
            {GROUP_RIGHTS.map(({ key, label }) => (
              <label key={key} className="field-check">
                <input
                  type="checkbox"
                  checked={settings[key]}
                  onChange={({ target }) => edit({ [key]: target.checked })}
                />
                {label}
              </label>
            ))}
          </div>
        )}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={close}>
            Отмена
          </button>
          <SubmitButton>Сохранить</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
