/*
 * A one-line form for a category's name, used both for creating and for renaming. It holds no
 * state: each keystroke goes out through onName and comes back as name, and the caller decides
 * when the form disappears.
 */
import { Check, X } from "lucide-react";
import { composesWord } from "../../ui/composesWord";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { takeFocus } from "../../ui/usePopup";

interface Props {
  name: string;
  busy?: boolean;
  /**
   * Locks the field and the confirming button, while cancelling stays possible.
   */
  disabled: boolean;
  /** Of the button that takes the name. */
  confirm: string;
  /**
   * Receives the text as typed, blanks included. Trimming is left to the store when it sends.
   */
  onName: (name: string) => void;
  onConfirm: () => void | Promise<void>;
  onCancel: () => void;
}

/** A category's name in the place where it will stand. Enter takes it, Escape drops it. */
export function CategoryNameForm(props: Props) {
  const { name, busy, disabled, confirm, onName, onConfirm, onCancel } = props;
  return (
    <div ref={leaveFocusAround}>
      <Form busy={busy} className="server-category-form" onSubmit={onConfirm}>
        <input
          ref={takeFocus}
          aria-label="Название категории"
          placeholder="Название категории"
          autoComplete="off"
          disabled={disabled}
          value={name}
          onChange={({ target }) => onName(target.value)}
          onKeyDown={(event) => {
            // Escape during the composition of a word, as with an input method, belongs to that
            // composition and must not throw the whole name away.
            if (event.key !== "Escape" || composesWord(event.nativeEvent)) return;
            // The settings would close with it.
            event.preventDefault();
            onCancel();
          }}
        />
        <SubmitButton
          className="btn-icon"
          title={confirm}
          aria-label={confirm}
          disabled={disabled || !name.trim()}
        >
          <Check aria-hidden size={18} strokeWidth={1.75} />
        </SubmitButton>
        <IconButton icon={X} label="Отмена" onClick={onCancel} />
      </Form>
    </div>
  );
}
