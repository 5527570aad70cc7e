import { useState } from "react";
import type { ReactNode } from "react";
import { createStore } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { keepDraft } from "../../core/drafts";
import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { GuildMember } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { NumberField } from "../../ui/forms/NumberField";
import { TextField } from "../../ui/forms/TextField";
import { useForm } from "../../ui/forms/useForm";
import { Modal } from "../../ui/Modal";
import type { TypedSanction } from "./sanctions";

interface Props {
  title: string;
  member: GuildMember;
  /** Names what is done. What was typed for it waits while the dialog is closed. */
  action: string;
  /** Null for what has no end of its own. */
  duration: { label: string; placeholder: string } | null;
  minutes?: string;
  /** An example of a reason; null for what needs none. */
  reason: string | null;
  busyAction: string;
  /** Said when the service refuses without a word, and when it doesn't answer. */
  failure: string;
  silence?: string;
  /** Above what has to be typed. */
  children: ReactNode;
  onConfirm: (typed: TypedSanction) => Promise<void>;
  /** Reads the members anew, also when nobody knows whether it was done. */
  onDone: () => void;
  onClose: () => void;
}

/** Asks a moderator for how long and why, and whether he really means it. */
export function ModerationForm(props: Props) {
  const { title, member, duration, reason: example, failure, silence } = props;
  const { onConfirm, onDone, onClose } = props;
  const { typed, field } = useTypedSanction(props);
  const [request, show] = useState<AttemptState>({ busy: false, error: null });

  async function confirm(): Promise<void> {
    const isDone = await attempt(() => onConfirm(typed.getState()), { show, failure, silence });
    onDone();
    if (!isDone) return;
    typed.setState(typed.getInitialState());
    onClose();
  }
  // Whoever left before the answer would never hear of a refusal.
  const close = (): void => {
    if (!request.busy) onClose();
  };

  return (
    <Modal title={title} onClose={close}>
      <p className="truncate">Пользователь: {formatDisplayName(member.user)}</p>
      <Form {...request} onSubmit={confirm}>
        {props.children}
        {duration && (
          <NumberField
            {...field("durationMinutes")}
            label={duration.label}
            placeholder={duration.placeholder}
          />
        )}
        {example && (
          <TextField {...field("reason")} label="Причина (необязательно)" placeholder={example} />
        )}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" disabled={request.busy} onClick={close}>
            Отмена
          </button>
          <SubmitButton>{request.busy ? props.busyAction : "Подтвердить"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}

function useTypedSanction({ action, member, minutes = "" }: Props) {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const [typed] = useState(() => {
    const store = createStore<TypedSanction>(() => ({ reason: "", durationMinutes: minutes }));
    const name = `moderation:${action}:${member.id}`;
    keepDraft(store, { userId, name, fields: ["reason", "durationMinutes"] });
    return store;
  });
  return { typed, field: useForm(typed).field };
}
