/*
 * Puts pictures, name and address into one form with one button, all fed by the profile store in
 * the account settings. Typing goes to the store through its change methods, and submitting calls
 * its save. The pictures read the same store by themselves, so nothing is handed down to them. The
 * confirmation of the address and the account summary stand inside the form but have sources of
 * their own.
 */
import { useStore } from "zustand";
import { USERNAME_MAX_LENGTH } from "../../core/api/textLimits";
import { STATUS_OPTIONS } from "../../core/presence/statusOptions";
import { useAuth } from "../../core/session/AuthProvider";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAccountSettings } from "../accountSettings";
import { AccountSummary } from "./AccountSummary";
import { EmailConfirmation } from "./EmailConfirmation";
import { ProfilePictures } from "./ProfilePictures";
import { useNamePreview } from "./useNamePreview";

/** Pictures, name and address, saved together. */
export function ProfileCard() {
  // The stores inside are subscribed to one by one: this card follows the profile store, while
  // EmailConfirmation follows the one for the letter.
  const settings = useAccountSettings();
  // Taken without a selector, so the card renders again at each change of the form, such as a
  // typed letter.
  const form = useStore(settings.profile);
  return (
    <section className="panel settings-card">
      <Form busy={form.busy} error={form.error} onSubmit={form.save}>
        <SettingsHeading
          level={3}
          eyebrow="Визуал профиля"
          title="Аватар и обложка"
          note="Все медиа-настройки собраны в одном блоке. Изменения применяются сразу после сохранения."
        />
        <ProfilePictures />
        <SettingsHeading
          level={3}
          eyebrow="Публичный образ"
          title="Основные данные профиля"
          note="Обновите имя, почту и визуальное оформление. Аватар и обложка применяются сразу после сохранения."
        />
        <Identity />
        <div className="account-fields">
          <TextField
            label="Nickname"
            name="username"
            autoComplete="nickname"
            maxLength={USERNAME_MAX_LENGTH}
            value={form.username}
            onText={form.changeUsername}
          />
          <TextField
            label="Email"
            name="email"
            type="email"
            autoComplete="email"
            value={form.email}
            onText={form.changeEmail}
          />
        </div>
        <EmailConfirmation />
        <AccountSummary />
        <div className="account-actions">
          {/* Whether the address is one is for the service to say. */}
          <SubmitButton formNoValidate>{form.busy ? "Сохранение..." : "Сохранить"}</SubmitButton>
          <FormErrorText />
          <output className="muted">{form.message}</output>
        </div>
      </Form>
    </section>
  );
}

/** As others will see it. */
function Identity() {
  const name = useNamePreview();
  // Status and confirmation are read from the account and not from the form: an address that is
  // typed but not saved doesn't change the pill.
  const status = useAuth((auth) => auth.user?.status);
  const isConfirmed = useAuth((auth) => Boolean(auth.user?.emailVerifiedAt));
  // Without a user, or with a status that isn't among the options, the pill says "Онлайн".
  const label = STATUS_OPTIONS.find(({ key }) => key === status)?.label ?? "Онлайн";
  return (
    <div className="account-identity">
      <p className="truncate">{name}</p>
      <span className="account-pill">{label}</span>
      <span className={`account-pill ${isConfirmed ? "is-good" : "is-warning"}`}>
        {isConfirmed ? "Почта подтверждена" : "Почта не подтверждена"}
      </span>
    </div>
  );
}
