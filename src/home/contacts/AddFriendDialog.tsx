/*
 * Asks for a username and sends a friend request to it, with the answer shown under the field. The
 * text, the busy flag and the answer live in a store of the dialog's own, so they are gone once it
 * closes.
 */
import { useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { showAnswer, takeFocus } from "../../ui/usePopup";
import { createFriendSearch } from "./friendSearch";

export function AddFriendDialog({ onClose }: { onClose: () => void }) {
  // The creator itself is passed, not its result: React calls it for the first render and keeps
  // that one store for as long as the dialog is mounted.
  const [search] = useState(createFriendSearch);
  const { username, busy, result, setUsername, submitFriendRequest } = useStore(search);
  const fieldRef = useRef<HTMLInputElement>(null);
  // Runs on opening and after each change of the answer, so the next name can be typed at once.
  // The same error twice still counts as a change, because the store makes a new object for it.
  useEffect(() => takeFocus(fieldRef.current), [result]);
  return (
    <Modal title="Добавить друга" onClose={onClose}>
      <Form busy={busy} onSubmit={submitFriendRequest}>
        <TextField
          ref={fieldRef}
          label="Имя пользователя"
          name="username"
          placeholder="nickname"
          autoComplete="off"
          value={username}
          onText={setUsername}
        />
        {result && (
          <p
            ref={showAnswer}
            className={result.type === "error" ? "error-text" : "home-sent"}
            role="alert"
          >
            {result.message}
          </p>
        )}
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton disabled={!username.trim()}>
            {busy ? "Отправка..." : "Добавить"}
          </SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
