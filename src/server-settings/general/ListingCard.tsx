/*
 * Switches the guild's public listing on and asks for a category while it is on. Both values are
 * edits of the general form and go out with its save.
 */
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SwitchRow } from "../../ui/Switch";
import { useGeneralForm } from "./useGeneralForm";

/** As a manager is asked for them; the catalogue itself has shorter names. */
const PUBLIC_CATEGORIES = [
  { key: "", label: "Выберите категорию" },
  { key: "games", label: "Видеоигры" },
  { key: "community", label: "Сообщество" },
  { key: "education", label: "Обучение" },
  { key: "entertainment", label: "Развлечения" },
  { key: "music", label: "Музыка" },
  { key: "creative", label: "Творчество" },
  { key: "tech", label: "Технологии" },
  { key: "other", label: "Другое" },
];

/** Whether others find the guild and come in by themselves. */
export function ListingCard() {
  // Switching off hides the category but leaves its edit alone, so switching on again shows the
  // same choice; generalChangesOf sends no category for a guild that isn't public. With the
  // listing on, the entry with the empty key can be chosen but not saved, as findGeneralFault then
  // asks for a category.
  const { fields, change, disabled } = useGeneralForm();
  return (
    <SettingsCard title="Доступ и видимость">
      <SwitchRow
        mark="🌍"
        label="Сделать сервер публичным"
        note="Ваш сервер появится в списке публичных, и к нему смогут присоединяться новые участники без приглашения."
        isOn={fields.isPublic}
        disabled={disabled}
        onSwitch={(isPublic) => change({ isPublic })}
      />
      {fields.isPublic && (
        <ChoiceField
          label="Категория сервера"
          options={PUBLIC_CATEGORIES}
          value={fields.publicCategory}
          hint="Категория нужна для отображения сервера в публичном каталоге."
          disabled={disabled}
          onChoose={(publicCategory) => change({ publicCategory })}
        />
      )}
    </SettingsCard>
  );
}
