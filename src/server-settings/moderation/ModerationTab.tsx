import { SettingsCard } from "../../ui/settings/SettingsCard";

export function ModerationTab() {
  return <SettingsCard title="Модерация" />;
}
