import { useState } from "react";
import type { ReactNode } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { formatDisplayName } from "../../core/people/userTag";
import type { GuildMember } from "../../core/records";
import { DigitsField } from "../../ui/forms/DigitsField";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import type { TypedSanction } from "./sanctions";

interface Props {
  title: string;
  member: GuildMember;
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
  onClose: () => void;
}

/** Asks a moderator for how long and why, and whether he really means it. */
export function ModerationForm(props: Props) {
  const { title, member, duration, reason: example, failure, silence, onConfirm, onClose } = props;
  const [reason, setReason] = useState("");
  const [durationMinutes, setDurationMinutes] = useState(props.minutes ?? "");
  const [request, show] = useState<AttemptState>({ busy: false, error: null });

  async function confirm(): Promise<void> {
    const ask = () => onConfirm({ reason, durationMinutes });
    if (await attempt(ask, { show, failure, silence })) onClose();
  }

  return (
    <Modal title={title} onClose={onClose}>
      <p className="truncate">Пользователь: {formatDisplayName(member.user)}</p>
      <Form {...request} onSubmit={confirm}>
        {props.children}
        {duration && (
          <DigitsField
            label={duration.label}
            name="durationMinutes"
            placeholder={duration.placeholder}
            value={durationMinutes}
            onText={setDurationMinutes}
          />
        )}
        {example && (
          <TextField
            label="Причина (необязательно)"
            name="reason"
            placeholder={example}
            value={reason}
            onText={setReason}
          />
        )}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton>{request.busy ? props.busyAction : "Подтвердить"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
