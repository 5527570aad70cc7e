/*
 * Draws the one-line form for changing a name, used for packs and stickers alike. It holds no text
 * itself: each keystroke goes out through onType and comes back as name.
 */
import { Form, SubmitButton } from "../../ui/forms/Form";
import { takeFocus } from "../../ui/usePopup";

interface Props {
  label: string;
  name: string;
  busy: boolean;
  onType: (name: string) => void;
  /**
   * Gets no name: whoever passes it has to keep what onType reported.
   */
  onSave: () => Promise<void>;
  onCancel: () => void;
}

/** Stands in the place of a name while it is changed. */
export function Renaming({ label, name, busy, onType, onSave, onCancel }: Props) {
  return (
    <Form className="admin-line" busy={busy} onSubmit={onSave}>
      <input
        ref={takeFocus}
        className="admin-line-field"
        placeholder={label}
        aria-label={label}
        value={name}
        onChange={({ target }) => onType(target.value)}
      />
      <SubmitButton className="btn btn-small">Сохранить</SubmitButton>
      <button type="button" className="btn-ghost btn-small" onClick={onCancel}>
        Отмена
      </button>
    </Form>
  );
}
