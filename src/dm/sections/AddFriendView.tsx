/*
 * Shows the form that sends a friend request by username. The typed text belongs to the parent and
 * comes in as name, while the busy flag, the error and the passing note are kept here. A
 * successful send takes the sent name out of the field, shows the note and has the request lists
 * read again.
 */
import { useState } from "react";
import type { Dispatch, SetStateAction } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { sendFriendRequest } from "../../core/api/friends";
import { withoutSent } from "../../core/withoutSent";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { useDMPage } from "../dmPageContext";
import { HomeCard } from "./HomeCard";
import { useFadingNote } from "./useFadingNote";

const NOTE_MS = 4000;

interface Props {
  /** As typed; it stays while another view is open. */
  name: string;
  onType: Dispatch<SetStateAction<string>>;
}

export function AddFriendView({ name, onType }: Props) {
  const { requests } = useDMPage();
  const [state, show] = useState<AttemptState>({ busy: false, error: null });
  const [note, say] = useFadingNote(NOTE_MS);
  // The trimmed form is what gets sent and what enables the button, so spaces alone can't be
  // submitted; the field keeps the text as typed.
  const username = name.trim();

  async function send(): Promise<void> {
    await attempt(() => sendFriendRequest(username), {
      show,
      failure: "Не удалось отправить заявку.",
      take() {
        // The updater receives the text as it stands when the reply comes, whereas name is the one
        // from when sending began, so anything typed in between is taken into account.
        onType((typed) => withoutSent(typed, name));
        say("Заявка отправлена.");
        requests.getState().reload();
      },
    });
  }

  return (
    <HomeCard title="Найти друга">
      <Form {...state} onSubmit={send}>
        <div className="dm-line">
          <input
            name="username"
            placeholder="Имя пользователя"
            aria-label="Имя пользователя"
            autoComplete="off"
            value={name}
            onChange={({ target }) => onType(target.value)}
          />
          <SubmitButton disabled={!username}>
            {state.busy ? "Отправка..." : "Отправить"}
          </SubmitButton>
        </div>
        <FormErrorText />
        <output className="dm-done">{note}</output>
        <p className="caption">
          Введите ник, чтобы отправить заявку и начать диалог после принятия.
        </p>
      </Form>
    </HomeCard>
  );
}
