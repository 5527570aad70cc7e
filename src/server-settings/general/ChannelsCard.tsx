/*
 * Lets the main and the system channel be chosen from the guild's text channels. Both choices are
 * fields of the shared general form, so choosing only changes the form, and saving happens
 * elsewhere.
 */
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { useOpenGuild } from "../serverSettings";
import { useGeneralForm } from "./useGeneralForm";

/** Where newcomers arrive, and where the service speaks. */
export function ChannelsCard() {
  const { fields, change, disabled } = useGeneralForm();
  // Each field gets its own list, because the extra entry for an unseen channel depends on that
  // field's choice.
  const mainChannels = useTextChannels(fields.mainChannelId);
  const systemChannels = useTextChannels(fields.systemChannelId);
  return (
    <SettingsCard title="Каналы по умолчанию">
      <ChoiceField
        label="Главная страница сервера (текстовый канал)"
        options={mainChannels}
        value={fields.mainChannelId}
        hint="Это канал, который откроется по умолчанию при входе на сервер."
        disabled={disabled}
        onChoose={(mainChannelId) => change({ mainChannelId })}
      />
      <ChoiceField
        label="Системный канал (уведомления о новых участниках)"
        options={systemChannels}
        value={fields.systemChannelId}
        hint="Канал должен быть текстовым. Системный канал нельзя удалить без замены."
        disabled={disabled}
        onChoose={(systemChannelId) => change({ systemChannelId })}
      />
    </SettingsCard>
  );
}

/**
 * Builds the options for one field. Ids become strings to match the form's values, with "" for no
 * choice.
 */
function useTextChannels(chosen: string) {
  const channels = useOpenGuild((guild) => guild.channels);
  const options = channels
    .filter(({ type }) => type === "text")
    .map(({ id, name, category }) => ({
      key: String(id),
      label: category ? `${category.name} / #${name}` : `#${name}`,
    }));
  // A manager need not see every channel; the choice stays as it is until he makes another.
  const isSeen = chosen === "" || options.some(({ key }) => key === chosen);
  // An unseen choice gets an entry of its own so that the field can still show it. With "9" chosen
  // and no such text channel in the list, an entry with key "9" is added at the end.
  return [
    { key: "", label: "Выберите канал" },
    ...options,
    ...(isSeen ? [] : [{ key: chosen, label: "Недоступный канал" }]),
  ];
}
