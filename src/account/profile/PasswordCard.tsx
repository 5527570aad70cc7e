/*
 * Shows the form for a new password. The values, checks and sending belong to the password store
 * in the account settings; useForm ties its fields to the inputs, and Form hands the state on to
 * the button and the error text.
 */
import { useForm } from "../../ui/forms/useForm";
import { useAuth } from "../../core/session/AuthProvider";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useAccountSettings } from "../accountSettings";

export function PasswordCard() {
  // The names given to field, "current" and "next", are keys of the store and also what its errors
  // point to, so they have to change together.
  const { form, field } = useForm(useAccountSettings().password);
  // May be missing; the empty string below keeps the hidden input controlled by React.
  const email = useAuth((auth) => auth.user?.email);
  return (
    <SettingsCard title="Смена пароля">
      <Form busy={form.busy} error={form.error} onSubmit={form.submit}>
        {/* Tells password managers whose password it is. */}
        <input hidden readOnly type="text" autoComplete="username" value={email ?? ""} />
        <div className="account-fields">
          <TextField
            label="Текущий пароль"
            type="password"
            autoComplete="current-password"
            {...field("current")}
          />
          <TextField
            label="Новый пароль"
            type="password"
            autoComplete="new-password"
            {...field("next")}
          />
        </div>
        <div className="account-actions">
          <SubmitButton>{form.busy ? "Сохраняем..." : "Обновить пароль"}</SubmitButton>
          <FormErrorText />
          <output className="muted">{form.message}</output>
        </div>
      </Form>
    </SettingsCard>
  );
}
