/*
 * Draws the fields of a new ticket from the store it is given. The form hook hands out the store's
 * state and the props of a text field by name; typing goes back into the store, and submitting
 * calls its create, whose busy, error and isDone then decide what is shown here.
 */
import { CircleCheck } from "lucide-react";
import type { StoreApi } from "zustand";
import { Form, FormErrorText, SubmitButton } from "../ui/forms/Form";
import { TextArea } from "../ui/forms/TextArea";
import { TextField } from "../ui/forms/TextField";
import { useForm } from "../ui/forms/useForm";
import { SettingsHeading } from "../ui/settings/SettingsHeading";
import type { NewTicket } from "./newTicket";

export function NewTicketForm({ store }: { store: StoreApi<NewTicket> }) {
  // Only the message is required: a blank one disables the button below, a blank subject does not.
  const { form, field } = useForm(store);
  return (
    <Form className="support-form" busy={form.busy} error={form.error} onSubmit={form.create}>
      <SettingsHeading title="Создать новый тикет" />
      <TextField label="Тема" placeholder="Тема" {...field("subject")} />
      <label className="field">
        Описание
        <TextArea
          rows={4}
          placeholder="Опишите проблему"
          value={form.message}
          onChange={({ target }) => form.write(target.value)}
        />
      </label>
      <FormErrorText />
      <div className="flex items-center gap-16 wrap">
        <SubmitButton disabled={!form.message.trim()}>Отправить</SubmitButton>
        <output className="support-done">
          {form.isDone && (
            <>
              <CircleCheck aria-hidden size={18} strokeWidth={1.75} />
              Тикет создан.
            </>
          )}
        </output>
      </div>
    </Form>
  );
}
