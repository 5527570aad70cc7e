/*
 * Shows the form for a complaint about a message, with a quote of it, a reason and an optional
 * description. The fields live in a store made by createReport, not in the component: the inputs
 * write to it with setState, and its send reads them from there. Its busy and error go to the
 * Form, and the window closes after a successful sending.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../../core/people/userTag";
import { authorOf } from "../../../core/recordFields";
import type { Message, MessageReport } from "../../../core/records";
import { textLine } from "../../../messages/textLine";
import { ChoiceField } from "../../../ui/forms/ChoiceField";
import type { Choice } from "../../../ui/forms/ChoiceField";
import { Form, FormErrorText, SubmitButton } from "../../../ui/forms/Form";
import { TextArea } from "../../../ui/forms/TextArea";
import { Modal } from "../../../ui/Modal";
import { useOpenDialog } from "../useOpenDialog";
import { createReport } from "./report";

/**
 * The keys are what the service receives as the reason, the labels are what people read. The store
 * starts with "abuse", so that key has to stay among the options for one to be chosen at the
 * start.
 */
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
  const { userId } = useOpenDialog();
  // The store is made once per mount, for the message and user of the first render. Another
  // message needs a new mount, which the key in MessageQuestion brings about.
  const [report] = useState(() => createReport(message, userId));
  const { reason, description, busy, error, send } = useStore(report);

  async function sendAndClose(): Promise<void> {
    // On false the window stays open, with the text and any error still in it.
    if (await send()) onClose();
  }

  return (
    <Modal title="Пожаловаться на сообщение" onClose={onClose}>
      <p className="muted dialog-reported">
        {formatDisplayName(authorOf(message))}: {textLine(message.content) || "(без текста)"}
      </p>
      <Form {...{ busy, error }} onSubmit={sendAndClose}>
        <ChoiceField
          label="Причина"
          options={REASONS}
          value={reason}
          onChoose={(chosen) => report.setState({ reason: chosen })}
        />
        <label className="field">
          Описание (необязательно)
          <TextArea
            rows={3}
            placeholder="Опишите суть жалобы"
            value={description}
            onChange={({ target }) => report.setState({ description: target.value })}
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
