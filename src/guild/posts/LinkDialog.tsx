/*
 * Asks for the address of a link, and for its words if the caller has none, and passes both to
 * `onLink`. It changes no text and doesn't close itself after that: the caller does both.
 */
import { useState } from "react";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { takeFocus } from "../../ui/usePopup";

interface Props {
  /** The words that will lead there; without any the dialog asks for them. */
  label: string;
  /**
   * The address comes as it was typed; it is trimmed here only to find out whether it is blank.
   */
  onLink: (address: string, label: string) => void;
  onClose: () => void;
}

/** Asks where a link in a text leads. */
export function LinkDialog({ label, onLink, onClose }: Props) {
  const [address, setAddress] = useState("");
  // `label` is only the first value. A later one wouldn't reach the state, so the dialog has to be
  // mounted anew for each selection.
  const [words, setWords] = useState(label);
  return (
    <Modal title="Ссылка" onClose={onClose}>
      <Form onSubmit={() => onLink(address, words)}>
        <TextField
          ref={takeFocus}
          label="Введите ссылку"
          name="address"
          inputMode="url"
          autoComplete="off"
          placeholder="https://"
          value={address}
          onText={setAddress}
        />
        {!label && <TextField label="Текст ссылки" name="label" value={words} onText={setWords} />}
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton disabled={!address.trim()}>Вставить</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
