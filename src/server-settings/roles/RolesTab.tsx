import { SettingsCard } from "../../ui/settings/SettingsCard";

export function RolesTab() {
  return <SettingsCard title="Роли" />;
}
