import { SettingsCard } from "../../ui/settings/SettingsCard";

export function AccessTab() {
  return <SettingsCard title="Доступ" />;
}
