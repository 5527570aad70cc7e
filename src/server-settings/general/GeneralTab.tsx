import { SettingsCard } from "../../ui/settings/SettingsCard";

export function GeneralTab() {
  return <SettingsCard title="Основные" />;
}
