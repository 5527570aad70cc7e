/*
 * Lets the user show or hide the games they play and ask for a game that isn't recognized yet. The
 * switch works on the gameActivity store, and the request form on a form store kept in the
 * settings. Below the form stands the list of requests already sent.
 */
import { useStore } from "zustand";
import { FormErrorText, Form, SubmitButton } from "../../ui/forms/Form";
import { TextArea } from "../../ui/forms/TextArea";
import { TextField } from "../../ui/forms/TextField";
import { useForm } from "../../ui/forms/useForm";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { SwitchRow } from "../../ui/Switch";
import { useAccountSettings } from "../accountSettings";
import { OwnGameRequests } from "./OwnGameRequests";

export function GameActivityCard() {
  // The switch turns at once, but the settings are written 180 ms after the last change, so quick
  // flips end in a single write. Leaving the page within that time cancels the write.
  const { isShown, show } = useStore(useAccountSettings().gameActivity);
  return (
    <SettingsCard
      title="Игровая активность"
      note="Показывает текущую активность. Используйте авто-детект и список распознаваемых игр."
    >
      <SwitchRow
        label="Отображать активность игр"
        note="Активность отображается автоматически по списку распознанных игр."
        isOn={isShown}
        onSwitch={show}
      />
      <RequestForm />
      <OwnGameRequests />
    </SettingsCard>
  );
}

function RequestForm() {
  // The text fields take their props from field by name. The comment box is wired by hand: it
  // reads the note from the form and passes typed text to the same onText. Of the three inputs the
  // name alone is required; spaces don't count, so the submit button stays disabled until
  // something else is typed.
  const { form, field } = useForm(useAccountSettings().gameRequests.form);
  return (
    <section className="raised account-part">
      <SettingsHeading
        level={3}
        title="Запросить добавление игры"
        note="Игра не отображается? Отправьте заявку, модератор добавит процесс."
      />
      <Form busy={form.busy} error={form.error} onSubmit={form.submit}>
        <TextField
          label="Название игры"
          placeholder="Например: Terraria"
          autoComplete="off"
          {...field("name")}
        />
        <label className="field">
          Комментарий (необязательно)
          <TextArea
            rows={2}
            placeholder="Если нужно, опишите что за игра или где найти процесс."
            value={form.note}
            onChange={({ target }) => field("note").onText(target.value)}
          />
        </label>
        <TextField
          label="Ссылка Steam (необязательно)"
          placeholder="https://store.steampowered.com/app/105600/"
          inputMode="url"
          autoComplete="off"
          {...field("steamUrl")}
        />
        <div className="account-actions">
          <SubmitButton disabled={!form.name.trim()}>
            {form.busy ? "Отправка..." : "Отправить заявку"}
          </SubmitButton>
          <FormErrorText />
        </div>
      </Form>
    </section>
  );
}
