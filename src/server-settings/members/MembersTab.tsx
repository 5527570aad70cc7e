import { SettingsCard } from "../../ui/settings/SettingsCard";

export function MembersTab() {
  return <SettingsCard title="Пользователи" />;
}
