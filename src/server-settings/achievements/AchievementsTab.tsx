import { SettingsCard } from "../../ui/settings/SettingsCard";

export function AchievementsTab() {
  return <SettingsCard title="Достижения сервера" />;
}
