import { useState } from "react";
import { attempt } from "../../../core/api/attempt";
import type { AttemptState } from "../../../core/api/attempt";
import { reportMessage } from "../../../core/api/reports";
import { formatDisplayName } from "../../../core/people/userTag";
import { authorOf } from "../../../core/recordFields";
import type { Message, MessageReport } from "../../../core/records";
import { textLine } from "../../../messages/textLine";
import { ChoiceField } from "../../../ui/forms/ChoiceField";
import type { Choice } from "../../../ui/forms/ChoiceField";
import { Form, FormErrorText, SubmitButton } from "../../../ui/forms/Form";
import { Modal } from "../../../ui/Modal";

const REASONS: readonly Choice<MessageReport["reason"]>[] = [
  { key: "abuse", label: "Оскорбления" },
  { key: "profanity", label: "Нецензурная лексика" },
  { key: "harassment", label: "Травля или агрессивное поведение" },
  { key: "spam", label: "Спам/мусор" },
  { key: "other", label: "Прочее" },
];

interface Props {
  message: Message;
  onClose: () => void;
}

/** Tells the staff of a message by somebody else. */
export function ReportDialog({ message, onClose }: Props) {
  const [reason, setReason] = useState<MessageReport["reason"]>("abuse");
  const [description, setDescription] = useState("");
  const [request, show] = useState<AttemptState>({ busy: false, error: null });
  const author = authorOf(message);

  async function send(): Promise<void> {
    if (!author) return;
    const report = { messageId: message.id, reason, description, targetUserId: author.id };
    const isSent = await attempt(() => reportMessage(report), {
      show,
      failure: "Не удалось отправить жалобу.",
    });
    if (isSent) onClose();
  }

  return (
    <Modal title="Пожаловаться на сообщение" onClose={onClose}>
      <p className="muted dialog-reported">
        {formatDisplayName(author)}: {textLine(message.content) || "(без текста)"}
      </p>
      <Form {...request} onSubmit={send}>
        <ChoiceField label="Причина" options={REASONS} value={reason} onChoose={setReason} />
        <label className="field">
          Описание (необязательно)
          <textarea
            rows={3}
            placeholder="Опишите суть жалобы"
            value={description}
            onChange={({ target }) => setDescription(target.value)}
          />
        </label>
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton>Отправить жалобу</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
